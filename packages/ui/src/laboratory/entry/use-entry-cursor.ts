import { type RefObject, useEffect, useRef } from 'react';
import { firstToFill, focusStop, isEmpty, stops } from './entry-stops.ts';
import { useCursorAsk } from './use-cursor-ask.ts';

/**
 * Brings the cursor to the first value to fill, on opening and whenever a test was read afresh. It wants to be told before that
 * reading; with the id of a test that was submitted it goes on to those after it.
 */
export function useEntryCursor(
  area: RefObject<HTMLElement | null>,
  tests: readonly unknown[] | null,
  startAt: string | undefined,
): (submitted?: string) => void {
  const { askForCursor, placeCursor } = useCursorAsk();
  const submittedLast = useRef<string | null>(null);
  const latestStart = useRef(startAt);

  useEffect(() => askForCursor(document.activeElement), [askForCursor]);

  useEffect(() => {
    if (!tests) return;
    placeCursor(() => {
      if (!area.current) return;
      const sections = [...area.current.querySelectorAll<HTMLElement>('[data-lab-test]')];
      const at = (labTestId: string | null | undefined) => sections.findIndex(({ dataset }) => dataset.labTest === labTestId);
      const start = sections[at(latestStart.current)];
      const after = submittedLast.current === null ? [] : sections.slice(at(submittedLast.current) + 1);
      latestStart.current = undefined;
      submittedLast.current = null;
      const next = after.flatMap(section => stops(section, 'enter')).find(isEmpty);
      focusStop(next ?? firstToFill(start ?? area.current));
    });
  }, [area, tests, placeCursor]);

  return submitted => {
    submittedLast.current = submitted ?? null;
    askForCursor();
  };
}
