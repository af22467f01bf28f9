import type { RunTest } from '@orvane/application';
import { type KeyboardEvent, type RefObject, useCallback, useRef } from 'react';
import { enterRow, findPatientNameButton, rowGroups } from './run-cursor.ts';
import { findTodaysRow } from './run-day-numbers.ts';

/** The longest pause between two typed characters of a day number (an invoice's number within its day), in ms. */
const TYPED_MS = 1000;

const DAY_NUMBER_KEY = /^[\dr-]$/i;
const LEADS_IN: ReadonlySet<string> = new Set(['Enter', 'ArrowRight', 'Tab', ' ']);

type Typed = { text: string; at: number; isFound: boolean };
const NOTHING: Typed = { text: '', at: Number.NEGATIVE_INFINITY, isFound: true };

type PatientKeys = {
  grid: RefObject<HTMLTableElement | null>;
  rows: () => readonly RunTest[];
  /** Called with typed characters that match no row. The user can then correct them in a text field. */
  onNumberNotFound: (typed: string) => void;
};

/**
 * Handles the keys pressed on a patient's name in the grid. Typing the short number of an invoice, such as "R1-003", moves the
 * focus to its patient.
 */
export function useKeysOnPatientName({ grid, rows, onNumberNotFound }: PatientKeys) {
  const typed = useRef(NOTHING);
  const forgetTyped = useCallback(() => {
    typed.current = NOTHING;
  }, []);

  const onPatientKey = useCallback(
    (event: KeyboardEvent<HTMLElement>) => {
      const { key, currentTarget } = event;
      if (event.ctrlKey || event.metaKey || event.altKey || !grid.current) return;
      const groups = rowGroups(grid.current);
      const at = groups.findIndex(group => group.contains(currentTarget));
      const { text, isFound } = typed.current;
      if (LEADS_IN.has(key) && !isFound) {
        event.preventDefault();
        forgetTyped();
        onNumberNotFound(text);
      } else if (key === 'Enter' || key === 'ArrowRight') {
        event.preventDefault();
        if (!event.repeat) enterRow(groups[at]);
      } else if (key === 'ArrowDown' || key === 'ArrowUp') {
        event.preventDefault();
        forgetTyped();
        findPatientNameButton(groups[at + (key === 'ArrowDown' ? 1 : -1)])?.focus();
      } else if (DAY_NUMBER_KEY.test(key)) {
        event.preventDefault();
        const isOneNumber = event.timeStamp - typed.current.at < TYPED_MS;
        const number = (isOneNumber ? text : '') + key;
        const index = findTodaysRow(rows(), number);
        typed.current = { text: number, at: event.timeStamp, isFound: index >= 0 };
        findPatientNameButton(groups[index])?.focus();
      }
    },
    [grid, rows, onNumberNotFound, forgetTyped],
  );
  return { onPatientKey, forgetTyped };
}
