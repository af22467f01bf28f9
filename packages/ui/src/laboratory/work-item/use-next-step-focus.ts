import type { WorkInvoiceLine } from '@orvane/application';
import { isFocusLost, noteOpeningFailed, useLatest } from '@orvane/ui-kit';
import { type RefObject, useCallback, useEffect, useReducer, useRef } from 'react';
import { useFocusRequestEndedByTyping } from '../../keys/is-typing.ts';

/**
 * Whether the invoice's data already contains the user's last change. Older data would still show the button for the step that
 * was just done.
 */
export type IsReady = (line: WorkInvoiceLine) => boolean;

export type AskForCursor = (isReady?: IsReady) => void;

const always = () => true;

/**
 * Returns a function that focuses the button for the invoice's next step as soon as `table` is visible. Without a next step,
 * calls `onNone`.
 */
export function useNextStepFocus(
  table: RefObject<HTMLElement | null>,
  line: WorkInvoiceLine,
  onNone: () => void = () => {},
): AskForCursor {
  /**
   * The pending request to move the focus to the button for the invoice's next step. It waits until `isReady` returns true.
   * `from` is the element that had the focus at the time of the request. The request ends if the user types there or moves the
   * focus elsewhere.
   */
  const ask = useRef<{ from: Element | null; isReady: IsReady } | null>(null);
  useFocusRequestEndedByTyping(ask);
  /** The element in the table that had the focus last. Null if the user has left the table. */
  const step = useRef<Element | null>(null);
  const [, drawAgain] = useReducer((times: number) => times + 1, 0);
  const latestLine = useLatest(line);

  const nextStep = () => {
    if (!table.current || table.current.hidden) return null;
    const isHalfEntered = latestLine.current.tests.some(({ filled }) => filled);
    // If one test already has all its values, the focus moves to the button for entering another test's missing values. On any
    // other button, users who keep typing without looking could overwrite a value or record a sample.
    const toFill = isHalfEntered && table.current.querySelector<HTMLElement>('[data-next-step=fill]:enabled');
    return toFill || table.current.querySelector<HTMLElement>('[data-next-step]:enabled');
  };

  /**
   * Moves the focus after the current event, such as a key press. Otherwise the same key press would also press the newly focused
   * control.
   */
  const focusSoon = (control: HTMLElement | null) => {
    const { current } = ask;
    return setTimeout(() => {
      if (ask.current !== current || !current || !control?.isConnected || !isWhere(current.from)) return;
      ask.current = null;
      control.focus();
      if (table.current) keepInSight(control, table.current);
    });
  };

  useEffect(() => {
    // If the focused control disappears from the table, for example after a sync, the focus moves to the next task, such as
    // collecting a sample.
    if (step.current?.isConnected === false) {
      if (isFocusLost()) ask.current ??= { from: null, isReady: always };
      step.current = null;
    }
    const { current } = ask;
    if (!current?.isReady(line) || !table.current || table.current.hidden) return;
    const control = nextStep();
    // If no test needs another step, the request to move the focus ends. Data that loads later must not move the focus while the
    // user is reading.
    if (!control) {
      ask.current = null;
      if (isWhere(current.from)) onNone();
      return;
    }
    const timer = focusSoon(control);
    return () => clearTimeout(timer);
  });

  useEffect(() => {
    const lapse = ({ target }: FocusEvent) => {
      if (target !== ask.current?.from) ask.current = null;
      step.current = target instanceof Element && table.current?.contains(target) ? target : null;
    };
    // A click outside the table may remove the focus without moving it to another element. The user has then left the table, so
    // the table must not take the focus back.
    const forget = () => {
      step.current = null;
    };
    document.addEventListener('focusin', lapse);
    document.addEventListener('pointerdown', forget, true);
    return () => {
      document.removeEventListener('focusin', lapse);
      document.removeEventListener('pointerdown', forget, true);
    };
  }, [table]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: The callback only reads refs, so its first version stays valid.
  return useCallback((isReady = always) => {
    ask.current = { from: document.activeElement, isReady };
    // With an `isReady` function, the effect above moves the focus once the new data has loaded. Without one, the focus moves now,
    // because the next render may be much later.
    if (isReady !== always) return;
    const control = nextStep();
    if (table.current && !control) {
      noteOpeningFailed();
      drawAgain();
    }
    focusSoon(control);
  }, []);
}

/** Whether `from` still has the focus, or no element has it because the focused element has disappeared. */
const isWhere = (from: Element | null) => document.activeElement === from || isFocusLost();

/**
 * How long a newly focused control is kept visible, in ms. During this time, details of the tests may still load and move the
 * control down.
 */
const SETTLES_MS = 1000;

/** Keeps a focused control visible while rows above it grow. Otherwise it could be pushed out of the pane. */
function keepInSight(control: HTMLElement, table: HTMLElement): void {
  const observer = new ResizeObserver(() => {
    if (document.activeElement === control) control.scrollIntoView({ block: 'nearest' });
  });
  observer.observe(table);
  setTimeout(() => observer.disconnect(), SETTLES_MS);
}
