import type { RunTest } from '@orvane/application';
import { ignoreTypingAfterNothingOpened, LOOKS_UP_MS, UNSEEN_MS } from '@orvane/ui-kit';
import { type Dispatch, type RefObject, type SetStateAction, useCallback, useRef, useState } from 'react';
import { entryFieldOf } from '../entry/entry-stops.ts';
import { enterRow, rowGroups } from './run-cursor.ts';
import { explainUnmatchedDayNumber, findTodaysRow, rowOfDayNumber } from './run-day-numbers.ts';
import type { AddNewRows } from './use-patient-rows-of-test.ts';

type GoToOptions = {
  grid: RefObject<HTMLTableElement | null>;
  rows: () => readonly RunTest[];
  addNewRows: AddNewRows;
  say: Dispatch<SetStateAction<string | null>>;
};

const NOT_TOLD = { typed: '', why: '' };

/** Controls the field in which the user types an invoice's day number, such as "R1-003", to go to its row. */
export function useGoToDayNumber({ grid, rows, addNewRows, say }: GoToOptions) {
  /**
   * The text that the field contains when it opens, and the element to which the focus returns. The `id` changes if the field is
   * opened again while it is open. Null while the field is closed.
   */
  const [open, setOpen] = useState<{ id: number; typed: string; from: Element | null } | null>(null);
  /**
   * The last typed short invoice number, such as "R1-003", that wasn't found among today's invoices, and the message that said why. If
   * the user presses Enter again, earlier days are searched too. But if new rows have changed the reason, the user is told again.
   */
  const told = useRef(NOT_TOLD);

  /**
   * Says why no row was found, and ignores text typed at once afterwards, because it was meant for the missing row. The sample may
   * have been collected after the rows were loaded, so new rows are added.
   */
  const refuse = useCallback(
    async (typed: string) => {
      const why = explainUnmatchedDayNumber(rows(), typed);
      const at = performance.now();
      told.current = { typed, why };
      say(why);
      ignoreTypingAfterNothingOpened(LOOKS_UP_MS);
      if (!(await addNewRows())) return;
      const newWhy = explainUnmatchedDayNumber(rows(), typed);
      say(said => (said === why ? newWhy : said));
      // If the response is late, the user may press Enter because of the old message. That Enter must only show the new one again.
      if (performance.now() - at < UNSEEN_MS) told.current = { typed, why: newWhy };
    },
    [rows, addNewRows, say],
  );

  const openGoTo = useCallback(
    (typed = '') => {
      // `from` is the element that had the focus before the field opened. If the field is open already, it has the focus itself,
      // so `from` isn't changed.
      setOpen(open => ({ id: (open?.id ?? 0) + 1, typed, from: open ? open.from : document.activeElement }));
      told.current = NOT_TOLD;
      if (typed === '') say(null);
      else refuse(typed);
    },
    [say, refuse],
  );

  function goTo(typed: string) {
    const isTold = told.current.typed === typed && told.current.why === explainUnmatchedDayNumber(rows(), typed);
    const find = isTold ? rowOfDayNumber : findTodaysRow;
    const index = find(rows(), typed);
    if (index < 0 || !grid.current) return refuse(typed);
    say(null);
    enterRow(rowGroups(grid.current)[index]);
    setOpen(null);
  }

  function closeGoTo() {
    setOpen(null);
    // The user may have clicked into another patient's value while the field was open, and goes on typing there.
    if (entryFieldOf(document.activeElement)) return;
    if (open?.from instanceof HTMLElement) open.from.focus();
    // If the number wasn't found, the value typed next may be meant for its row, not for the row that has the focus now.
    if (told.current !== NOT_TOLD && entryFieldOf(document.activeElement)) ignoreTypingAfterNothingOpened(LOOKS_UP_MS);
  }

  return { goToField: open, openGoTo, goTo, closeGoTo };
}
