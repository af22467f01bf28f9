import type { WorkInvoiceLine } from '@orvane/application';
import { endOpening, isFocusLost, useLatest } from '@orvane/ui-kit';
import { type RefObject, useCallback, useEffect, useReducer, useRef } from 'react';
import { useFocusRequestEndedByTyping } from '../../keys/is-typing.ts';

/** Whether a line shows what the person did: the one before still offers the step just taken. */
type IsReady = (line: WorkInvoiceLine) => boolean;

export type AskForCursor = (isReady?: IsReady) => void;

const always = () => true;

/**
 * Brings the cursor to the first next step that the tests table offers, once it was asked for and the table shows. `onNone`
 * takes it where there is none.
 */
export function useNextStepFocus(
  table: RefObject<HTMLElement | null>,
  line: WorkInvoiceLine,
  onNone: () => void = () => {},
): AskForCursor {
  /** With what had the focus: once the person moves it elsewhere, the ask is void. */
  const ask = useRef<{ from: Element | null; isReady: IsReady } | null>(null);
  useFocusRequestEndedByTyping(ask);
  /** What had the focus last, when it was in the table. */
  const step = useRef<Element | null>(null);
  const [, drawAgain] = useReducer((times: number) => times + 1, 0);
  const latestLine = useLatest(line);

  const nextStep = () => {
    if (!table.current || table.current.hidden) return null;
    const isHalfEntered = latestLine.current.tests.some(({ filled }) => filled);
    // Hands type the next value on: it must go over none that is in, and record no sample as taken.
    const toFill = isHalfEntered && table.current.querySelector<HTMLElement>('[data-next-step=fill]:enabled');
    return toFill || table.current.querySelector<HTMLElement>('[data-next-step]:enabled');
  };

  /** Later than the key that led here, which would press the control as well. */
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
    // The step that had the focus is gone, such as a choice that the server has taken by now.
    if (step.current?.isConnected === false) {
      if (isFocusLost()) ask.current ??= { from: null, isReady: always };
      step.current = null;
    }
    const { current } = ask;
    if (!current?.isReady(line) || !table.current || table.current.hidden) return;
    const control = nextStep();
    // Nothing to do next: a later line must not take the focus from where the person reads.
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
    // Whoever clicks beside the steps has left them, though nothing else takes the focus.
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

  // biome-ignore lint/correctness/useExhaustiveDependencies: Everything it uses reads refs, so the first one stays valid.
  return useCallback((isReady = always) => {
    ask.current = { from: document.activeElement, isReady };
    // An invoice that is open already may not be drawn again for a while.
    if (isReady !== always) return;
    const control = nextStep();
    if (table.current && !control) {
      endOpening();
      drawAgain();
    }
    focusSoon(control);
  }, []);
}

/** The focus is where it was, or nowhere, since what had it is gone. */
const isWhere = (from: Element | null) => document.activeElement === from || isFocusLost();

/** For as long as the names and marks of its tests take to arrive. */
const SETTLES_MS = 1000;

/** Rows that grow above a control would push it out of the pane, with the focus on it. */
function keepInSight(control: HTMLElement, table: HTMLElement): void {
  const observer = new ResizeObserver(() => {
    if (document.activeElement === control) control.scrollIntoView({ block: 'nearest' });
  });
  observer.observe(table);
  setTimeout(() => observer.disconnect(), SETTLES_MS);
}
