import type { RunTest } from '@orvane/application';
import { type RefObject, useCallback, useRef, useState } from 'react';
import { enterRow, rowGroups } from './run-cursor.ts';
import { explainUnmatchedDayNumber, findTodaysRow, rowOfDayNumber } from './run-day-numbers.ts';

type GoToOptions = {
  grid: RefObject<HTMLTableElement | null>;
  rows: () => readonly RunTest[];
  say: (message: string | null) => void;
};

/** Controls the field in which the user types an invoice's day number, such as "R1-003", to go to its row. */
export function useGoToDayNumber({ grid, rows, say }: GoToOptions) {
  /** What was typed so far, and the element to which the focus returns. Null while the field is closed. */
  const [open, setOpen] = useState<{ typed: string; from: Element | null } | null>(null);
  /**
   * The last typed short invoice number, such as "R1-003", that wasn't found among today's invoices. If the user presses Enter
   * again, earlier days are searched too.
   */
  const told = useRef('');

  const openGoTo = useCallback(
    (typed = '') => {
      // `from` is the element that had the focus before the field opened. If the field is open already, it has the focus itself,
      // so `from` isn't changed.
      setOpen(open => ({ typed, from: open ? open.from : document.activeElement }));
      told.current = typed;
      say(typed === '' ? null : explainUnmatchedDayNumber(rows(), typed));
    },
    [rows, say],
  );

  function goTo(typed: string) {
    const find = told.current === typed ? rowOfDayNumber : findTodaysRow;
    const index = find(rows(), typed);
    told.current = typed;
    if (index < 0 || !grid.current) return say(explainUnmatchedDayNumber(rows(), typed));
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
