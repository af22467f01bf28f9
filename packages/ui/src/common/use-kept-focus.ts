import { type FocusEvent, useEffect, useRef } from 'react';

const NEXT = ['[aria-selected=true]', 'button:enabled, [tabindex="0"]'];

const isOn = (control: Element) => control.isConnected && !control.matches(':disabled');

/**
 * Keeps the keyboard in a part of the page whose own controls go or turn off when they are pressed: with each `change` that lost
 * it, the control that had it gets it back, or else the part's next one. The props go to the element around the part.
 */
export function useKeptFocus<Part extends HTMLElement = HTMLDivElement>(change: unknown) {
  const part = useRef<Part>(null);
  const last = useRef<HTMLElement>(null);

  // A change of the mark alone looks again.
  useEffect(() => {
    const focused = document.activeElement;
    if (!last.current || (focused && focused !== document.body && isOn(focused))) return;
    const next = () => NEXT.map(which => part.current?.querySelector<HTMLElement>(which)).find(one => one);
    (isOn(last.current) ? last.current : next())?.focus();
  }, [change]);

  return {
    ref: part,
    onFocus: ({ target }: FocusEvent<HTMLElement>) => {
      last.current = target;
    },
    onBlur: ({ relatedTarget }: FocusEvent) => {
      if (relatedTarget) last.current = null;
    },
  };
}
