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
 * Manages a record's form. A reload updates only fields that weren't edited. Use the record's id as the React key of the form.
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
