import { createContext, useContext, useEffect, useState } from 'react';

/** Keeps which row of a list is open, for when the list comes back. */
export type RowKeeper = {
  /** Null where none was open yet. */
  last: () => string | null;
  note: (id: string | null) => void;
};

/** Of the list that stands here, which tells it of each row that it opens. Without one, every list begins anew. */
export const KeptRow = createContext<RowKeeper>({ last: () => null, note: () => {} });

/** A mailbox tells of its open row itself; what takes the place of the whole list, as a designer does, tells of its record. */
export function useRememberOpenRow(id: string | null): void {
  const { note } = useContext(KeptRow);
  useEffect(() => {
    if (id !== null) note(id);
  }, [note, id]);
}

/**
 * The row that was open when the list stood here last. A list asks for it before it opens its first: people type on for their own
 * record after a refresh, a lock or a look at another screen.
 */
export function useLastOpenRowId(): string | null {
  const { last } = useContext(KeptRow);
  const [own] = useState(last);
  return own;
}

/** Of a list whose work is done: nobody goes on with a row of it, so the next to come opens by itself. */
export function useForgetOpenRowWhenDone(isDone: boolean): void {
  const { note } = useContext(KeptRow);
  useEffect(() => {
    if (isDone) note(null);
  }, [isDone, note]);
}
