import type { RunTest } from '@orvane/application';
import { type RefObject, useCallback, useRef, useState } from 'react';
import { enterRow, rowGroups } from './run-cursor.ts';
import { rowOfDayNumber, todaysRow, unnamedRow } from './run-day-numbers.ts';

type GoToOptions = {
  grid: RefObject<HTMLTableElement | null>;
  rows: () => readonly RunTest[];
  say: (message: string | null) => void;
};

/** The field that leads to a patient by the day number. */
export function useGoTo({ grid, rows, say }: GoToOptions) {
  /** What was typed so far, and where the focus goes back to. */
  const [open, setOpen] = useState<{ typed: string; from: Element | null } | null>(null);
  /** The number that the person was told about: Enter again goes to its row of another day. */
  const told = useRef('');

  const openGoTo = useCallback(
    (typed = '') => {
      // Asked for once more, the cursor stands in the field itself.
      setOpen(open => ({ typed, from: open ? open.from : document.activeElement }));
      told.current = typed;
      say(typed === '' ? null : unnamedRow(rows(), typed));
    },
    [rows, say],
  );

  function goTo(typed: string) {
    const find = told.current === typed ? rowOfDayNumber : todaysRow;
    const index = find(rows(), typed);
    told.current = typed;
    if (index < 0 || !grid.current) return say(unnamedRow(rows(), typed));
    say(null);
    enterRow(rowGroups(grid.current)[index]);
    setOpen(null);
  }

  function closeGoTo() {
    setOpen(null);
    if (open?.from instanceof HTMLElement) open.from.focus();
  }

  return { typedSoFar: open?.typed ?? null, openGoTo, goTo, closeGoTo };
}
