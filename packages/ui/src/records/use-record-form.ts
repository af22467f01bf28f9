import { useLatest } from '@orvane/ui-kit';
import { useState } from 'react';

type IsSame = (a: unknown, b: unknown) => boolean;

const isSameText: IsSame = (a, b) => JSON.stringify(a) === JSON.stringify(b);

export function findFormChanges<Fields extends object>(
  typed: Partial<Fields>,
  record: Fields,
  isSame: IsSame = isSameText,
): Partial<Fields> {
  const keys = Object.keys(typed) as (keyof Fields)[];
  return Object.fromEntries(
    keys.filter(key => !isSame(typed[key], record[key])).map(key => [key, typed[key]]),
  ) as Partial<Fields>;
}

/**
 * Manages the text typed into a record's form. When the record reloads, edited fields keep their text and all others are updated.
 * Use the record's id as the React key of the form. `isSame` compares fields that can express the same value in several ways.
 */
export function useRecordForm<Fields extends object>(record: Fields, isSame: IsSame = isSameText) {
  const [typed, setTyped] = useState<Partial<Fields>>({});
  const latest = useLatest(typed);
  const changes = findFormChanges(typed, record, isSame);
  return {
    values: { ...record, ...typed },
    /** Only the fields that differ from the record. Saving just these leaves the others as they are on the server. */
    changes,
    changed: Object.keys(changes).length > 0,
    set: (patch: Partial<Fields>) => setTyped(before => ({ ...before, ...patch })),
    discard: () => setTyped({}),
    /**
     * Call this when the record was reloaded after a save. Fields edited since the save keep their text; the others show the
     * server's values.
     */
    settle: (sent: Fields) => setTyped(now => findFormChanges(now, sent, isSame)),
    isTypedSince: (sent: Fields) => Object.keys(findFormChanges(latest.current, sent, isSame)).length > 0,
  };
}
