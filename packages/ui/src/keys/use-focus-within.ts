import { type FocusEvent, useEffect, useRef } from 'react';

const NEXT = 'button:enabled, [tabindex="0"]';

const isOn = (control: Element) => control.isConnected && !control.matches(':disabled');

/**
 * Keeps the keyboard in a part of the page whose own controls go or turn off when they are pressed: with each `change` that lost
 * it, the control that had it gets it back, or else the open tab or the part's first control among the `next` ones. The props go
 * to the element around the part.
 */
export function useFocusWithin<Part extends HTMLElement = HTMLDivElement>(change: unknown, next = NEXT) {
  const part = useRef<Part>(null);
  const last = useRef<HTMLElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: The focus is checked again after each change.
  useEffect(() => {
    const focused = document.activeElement;
    if (!last.current || (focused && focused !== document.body && isOn(focused))) return;
    const find = (which: string) => part.current?.querySelector<HTMLElement>(which);
    const isBack = isOn(last.current);
    const place = isBack ? last.current : (find('[aria-selected=true]') ?? find(next));
    // Whoever pressed with the mouse reads on where they are.
    place?.focus({ preventScroll: true });
  }, [change, next]);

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
