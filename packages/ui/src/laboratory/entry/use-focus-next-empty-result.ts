import { ignoreTypingAfterNothingOpened } from '@orvane/ui-kit';
import { type RefObject, useCallback, useLayoutEffect, useRef } from 'react';
import { useFocusRequest } from '../../keys/use-focus-request.ts';
import { findEmptyOrFirstField, focusStop, isEmpty, isTypingAfterSubmit, stops } from './entry-stops.ts';
import { useIgnoreKeysWhileOpening } from './use-ignore-keys-while-opening.ts';

/** Moves the focus while results are entered. The focus starts in the lab test `startAt`, or else in the first empty value. */
export function useFocusNextEmptyResult(area: RefObject<HTMLElement | null>, startAt: string | undefined, isOpening: boolean) {
  const { requestFocus, endFocusRequest } = useFocusRequest();
  useIgnoreKeysWhileOpening(isOpening);
  const submittedLast = useRef<string | null>(null);
  const latestStart = useRef(startAt);

  useLayoutEffect(requestFocus, [requestFocus]);

  /**
   * Call this before reloading a test. After the reload, the focus moves to the first empty value. If the test was just submitted
   * (`submitted`), only tests that aren't submitted yet count, beginning with the next one. If none of them has an empty value,
   * the focus moves to the first value of the next one.
   */
  function bringCursor(submitted?: string) {
    submittedLast.current = submitted ?? null;
    // The user may have gone on typing in another test.
    if (!isTypingAfterSubmit()) requestFocus();
  }

  const goOn = useCallback(() => {
    if (!endFocusRequest() || !area.current) return;
    const sections = [...area.current.querySelectorAll<HTMLElement>('[data-lab-test]')];
    const at = (labTestId: string | null | undefined) => sections.findIndex(({ dataset }) => dataset.labTest === labTestId);
    const start = sections[at(latestStart.current)];
    const submitted = at(submittedLast.current);
    // The tests above the submitted one come last.
    const others = submitted < 0 ? [] : [...sections.slice(submitted + 1), ...sections.slice(0, submitted)];
    latestStart.current = undefined;
    submittedLast.current = null;
    const fields = others.filter(({ dataset }) => dataset.toSubmit).flatMap(section => stops(section, 'enter'));
    const next = fields.find(isEmpty) ?? fields[0];
    focusStop(next ?? findEmptyOrFirstField(start ?? area.current));
    // The user may expect an empty value, and would type over this one.
    if (next && !isEmpty(next)) ignoreTypingAfterNothingOpened();
  }, [area, endFocusRequest]);

  return { bringCursor, goOn };
}
