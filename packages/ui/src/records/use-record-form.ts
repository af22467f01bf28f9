import { useLatest } from '@orvane/ui-kit';
import { useState } from 'react';

type IsSame = (a: unknown, b: unknown) => boolean;

const isSameText: IsSame = (a, b) => JSON.stringify(a) === JSON.stringify(b);

/** The fields of `typed` that say something else than the record. */
export function changesOf<Fields extends object>(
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
 * What is typed over a saved record, given as the form shows it. Fields that nobody typed in follow the record whenever it is
 * read again; typing stays. One form serves one record: give it the record's id as its key. `isSame` is for fields that can say
 * one thing in several ways.
 */
export function useRecordForm<Fields extends object>(record: Fields, isSame: IsSame = isSameText) {
  const [typed, setTyped] = useState<Partial<Fields>>({});
  const latest = useLatest(typed);
  const changes = changesOf(typed, record, isSame);
  return {
    values: { ...record, ...typed },
    /** Only what differs from the record, for a save that leaves the rest as the server has it. */
    changes,
    changed: Object.keys(changes).length > 0,
    set: (patch: Partial<Fields>) => setTyped(before => ({ ...before, ...patch })),
    discard: () => setTyped({}),
    /** Once the record was read again after a save: a field typed in since it was sent keeps its text, the others follow. */
    settle: (sent: Fields) => setTyped(now => changesOf(now, sent, isSame)),
    isTypedSince: (sent: Fields) => Object.keys(changesOf(latest.current, sent, isSame)).length > 0,
  };
}
