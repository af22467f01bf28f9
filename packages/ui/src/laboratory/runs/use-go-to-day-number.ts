import type { RunTest } from '@orvane/application';
import { ignoreTypingAfterNothingOpened, LOOKS_UP_MS } from '@orvane/ui-kit';
import { type Dispatch, type RefObject, type SetStateAction, useCallback, useRef, useState } from 'react';
import { entryFieldOf } from '../entry/entry-stops.ts';
import { enterRow, rowGroups } from './run-cursor.ts';
import { explainUnmatchedDayNumber, findTodaysRow, rowOfDayNumber } from './run-day-numbers.ts';
import type { AddNewRows } from './use-patient-rows-of-test.ts';

type GoToOptions = {
  grid: RefObject<HTMLTableElement | null>;
  getRows: () => readonly RunTest[];
  addNewRows: AddNewRows;
  say: Dispatch<SetStateAction<string | null>>;
};

/** Controls the field in which the user types an invoice's day number, such as "R1-003", to go to its row. */
export function useGoToDayNumber({ grid, getRows, addNewRows, say }: GoToOptions) {
  /**
   * The text that the field contains when it opens, and the element to which the focus returns. The `id` changes if the field is
   * opened again while it is open. Null while the field is closed.
   */
  const [open, setOpen] = useState<{ id: number; typed: string; from: Element | null } | null>(null);
  /** The last typed number that led to no row. If the message named a single row, a second Enter goes there. */
  const refused = useRef<string | null>(null);

  /**
   * Says why the number leads to no row, and ignores text typed at once afterwards, because it was meant for that row. The sample
   * may have been collected after the rows were loaded, so new rows are added.
   */
  const refuse = useCallback(
    async (typed: string) => {
      const why = explainUnmatchedDayNumber(getRows(), typed);
      refused.current = typed;
      say(why);
      ignoreTypingAfterNothingOpened(LOOKS_UP_MS);
      if (await addNewRows()) say(said => (said === why ? explainUnmatchedDayNumber(getRows(), typed) : said));
    },
    [getRows, addNewRows, say],
  );

  const openGoTo = useCallback(
    (typed = '') => {
      // `from` is the element that had the focus before the field opened. If the field is open already, it has the focus itself,
      // so `from` isn't changed.
      setOpen(open => ({ id: (open?.id ?? 0) + 1, typed, from: open ? open.from : document.activeElement }));
      refused.current = null;
      if (typed === '') say(null);
      else refuse(typed);
    },
    [say, refuse],
  );

  function goTo(typed: string) {
    const find = refused.current === typed ? rowOfDayNumber : findTodaysRow;
    const index = find(getRows(), typed);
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
    if (refused.current !== null && entryFieldOf(document.activeElement)) ignoreTypingAfterNothingOpened(LOOKS_UP_MS);
  }

  return { goToField: open, openGoTo, goTo, closeGoTo };
}
