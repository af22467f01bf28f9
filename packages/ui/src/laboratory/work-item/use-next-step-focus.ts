import type { WorkInvoiceLine } from '@orvane/application';
import { isFocusLost, noteOpeningFailed, useLatest } from '@orvane/ui-kit';
import { type RefObject, useCallback, useEffect, useRef } from 'react';
import { useFocusRequest } from '../../keys/use-focus-request.ts';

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
  const { requestFocus, endFocusRequest } = useFocusRequest();
  /** What the loaded invoice must show before the focus moves. Null if no request is waiting. */
  const awaited = useRef<IsReady | null>(null);
  /** The element in the table that had the focus last. Null if the user has left the table. */
  const step = useRef<Element | null>(null);
  const latest = useLatest({ line, onNone });

  const nextStep = () => {
    if (!table.current || table.current.hidden) return null;
    const isHalfEntered = latest.current.line.tests.some(({ filled }) => filled);
    // If one test already has all its values, the focus moves to the button for entering another test's missing values. On any
    // other button, users who keep typing without looking could overwrite a value or record a sample.
    const toFill = isHalfEntered && table.current.querySelector<HTMLElement>('[data-next-step=fill]:enabled');
    // Where results are entered, Enter is pressed by habit. It must not record a sample that nobody has taken.
    const steps = table.current.closest('[data-takes-results]') ? '[data-next-step^=fill]:enabled' : '[data-next-step]:enabled';
    return toFill || table.current.querySelector<HTMLElement>(steps);
  };

  const ask = (isReady: IsReady) => {
    awaited.current = isReady;
    requestFocus();
  };
  const moveFocus = () => {
    if (!awaited.current || !table.current || table.current.hidden) return;
    awaited.current = null;
    if (!endFocusRequest()) return;
    const control = nextStep();
    if (!control) {
      noteOpeningFailed();
      return latest.current.onNone();
    }
    control.focus();
    keepInSight(control, table.current);
  };
  /** Moves the focus after the current event. Otherwise, the same key press would also press the newly focused control. */
  const moveFocusSoon = () => setTimeout(moveFocus);

  useEffect(() => {
    // If the focused control disappears from the table, for example after a sync, the focus moves to the next task, such as
    // collecting a sample.
    if (step.current?.isConnected === false) {
      if (isFocusLost() && !awaited.current) ask(always);
      step.current = null;
    }
    if (!awaited.current?.(line)) return;
    const timer = moveFocusSoon();
    return () => clearTimeout(timer);
  });

  useEffect(() => {
    const note = ({ target }: FocusEvent) => {
      step.current = target instanceof Element && table.current?.contains(target) ? target : null;
    };
    // A click outside the table may remove the focus without moving it to another element. The user has then left the table, so
    // the table must not take the focus back.
    const forget = () => {
      step.current = null;
    };
    document.addEventListener('focusin', note);
    document.addEventListener('pointerdown', forget, true);
    return () => {
      document.removeEventListener('focusin', note);
      document.removeEventListener('pointerdown', forget, true);
    };
  }, [table]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: The callback only reads refs, so its first version stays valid.
  return useCallback((isReady = always) => {
    ask(isReady);
    // With an `isReady` function, the effect above moves the focus once the new data has loaded. Without one, the focus moves now,
    // because the next render may be much later.
    if (isReady === always) moveFocusSoon();
  }, []);
}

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
