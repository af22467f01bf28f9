import { createContext, useContext, useEffect, useState } from 'react';

/** Remembers which row of a list is open, for when the user returns to the list. */
export type RowKeeper = {
  /** Returns the id of the row that was open last, or null if no row was open yet. */
  last: () => string | null;
  note: (id: string | null) => void;
};

/** Remembers which row was open in a list. The list must be inside the provider. Without a provider, no row is remembered. */
export const KeptRow = createContext<RowKeeper>({ last: () => null, note: () => {} });

/**
 * Remembers the open row for when the user returns to the list. `Mailbox` calls this hook itself. A component that is shown in
 * place of `Mailbox` has to call it with the id of its record.
 */
export function useRememberOpenRow(id: string | null): void {
  const { note } = useContext(KeptRow);
  useEffect(() => {
    if (id !== null) note(id);
  }, [note, id]);
}

/**
 * Returns the id of the row that was open when the list was last shown, so that the same record opens again. Call this before any
 * row opens, because each row that opens replaces the remembered id.
 */
export function useLastOpenRowId(): string | null {
  const { last } = useContext(KeptRow);
  const [own] = useState(last);
  return own;
}

/**
 * Once no row of the list has work left, forgets which row was open last. The next row that arrives then opens by itself, because
 * there is no row to open again.
 */
export function useForgetOpenRowWhenDone(isDone: boolean): void {
  const { note } = useContext(KeptRow);
  useEffect(() => {
    if (isDone) note(null);
  }, [isDone, note]);
}
