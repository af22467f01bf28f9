import type { WorkInvoiceLine } from '@orvane/application';
import { type RefObject, useCallback, useEffect, useRef } from 'react';

type Ask = {
  /** What had the focus; once the person moves it elsewhere, the ask is void. */
  from: Element | null;
  /** Whether the line shows what the person did: the one before still offers the step just taken. */
  isReady: (line: WorkInvoiceLine) => boolean;
};

const always = () => true;

/** Brings the cursor to the first next step that the tests table offers, when it was asked for and the table shows. */
export function useNextStepFocus(area: RefObject<HTMLElement | null>, line: WorkInvoiceLine, isShown: boolean) {
  const ask = useRef<Ask | null>(null);

  useEffect(() => {
    const { current } = ask;
    if (!current || !isShown || !current.isReady(line)) return;
    const control = area.current?.querySelector<HTMLElement>('[data-next-step]:enabled');
    // Nothing to do next: a later line must not take the focus from where the person reads.
    if (!control) ask.current = null;
    // Later than the key that led here, which would press the control as well.
    const timer = setTimeout(() => {
      if (ask.current !== current || !control?.isConnected || !isWhere(current.from)) return;
      ask.current = null;
      control.focus();
    });
    return () => clearTimeout(timer);
  });

  useEffect(() => {
    const lapse = (event: FocusEvent) => {
      if (event.target !== ask.current?.from) ask.current = null;
    };
    document.addEventListener('focusin', lapse);
    return () => document.removeEventListener('focusin', lapse);
  }, []);

  return useCallback((isReady: Ask['isReady'] = always) => {
    ask.current = { from: document.activeElement, isReady };
  }, []);
}

/** The focus is where it was, or nowhere, since what had it is gone. */
const isWhere = (from: Element | null) => document.activeElement === from || document.activeElement === document.body;
