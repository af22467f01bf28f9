import type { WorkInvoiceLine } from '@orvane/application';
import { isFocusLost, noteNotOpened, useLatest } from '@orvane/ui-kit';
import { type RefObject, useCallback, useEffect, useReducer, useRef } from 'react';
import { useFocusRequestEndedByTyping } from '../../keys/is-typing.ts';

/**
 * Whether the invoice's data already contains the user's last change. Older data would still show the button for the step that
 * was just done.
 */
type IsReady = (line: WorkInvoiceLine) => boolean;

export type AskForCursor = (isReady?: IsReady) => void;

const always = () => true;

/**
 * Returns a function that moves the focus to the button for the invoice's next step, such as "Enter results". If the table of
 * tests is hidden, the focus moves once it is visible. Calls `onNone` if there is no next step.
 */
export function useFocusNextStep(
  table: RefObject<HTMLElement | null>,
  line: WorkInvoiceLine,
  onNone: () => void = () => {},
): AskForCursor {
  /**
   * The pending request to move the focus to the button for the invoice's next step. `from` is the element that had the focus at
   * the time of the request. The request ends if the user moves the focus elsewhere.
   */
  const ask = useRef<{ from: Element | null; isReady: IsReady } | null>(null);
  useFocusRequestEndedByTyping(ask);
  /** The element that had the focus last, if it was in the table. */
  const step = useRef<Element | null>(null);
  const [, drawAgain] = useReducer((times: number) => times + 1, 0);
  const latestLine = useLatest(line);

  const nextStep = () => {
    if (!table.current || table.current.hidden) return null;
    const isHalfEntered = latestLine.current.tests.some(({ filled }) => filled);
    // If a test is half entered, its next value gets the focus first. If another control had the focus, users who keep typing
    // without looking could overwrite a value or record a sample.
    const toFill = isHalfEntered && table.current.querySelector<HTMLElement>('[data-next-step=fill]:enabled');
    return toFill || table.current.querySelector<HTMLElement>('[data-next-step]:enabled');
  };

  /** Waits until the current key press has ended. Otherwise the same key would press the newly focused control. */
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
    // The focused control has disappeared from the table, for example because a sync changed the test. The focus then moves to
    // the next task, such as collecting a sample.
    if (step.current?.isConnected === false) {
      if (isFocusLost()) ask.current ??= { from: null, isReady: always };
      step.current = null;
    }
    const { current } = ask;
    if (!current?.isReady(line) || !table.current || table.current.hidden) return;
    const control = nextStep();
    // No test needs another step, so the request to move the focus ends. Otherwise data loaded later could move the focus while
    // the user is reading.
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
    // Usually the focus moves after the next render, but that may not come soon. If there is no `isReady` condition, the button
    // for the next step gets the focus now.
    if (isReady !== always) return;
    const control = nextStep();
    if (table.current && !control) {
      noteNotOpened();
      drawAgain();
    }
    focusSoon(control);
  }, []);
}

/** Whether the focus is still on `from`, or nowhere because its element has disappeared. */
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
