import { type FocusEvent, useEffect, useRef } from 'react';

const NEXT = 'button:enabled, [tabindex="0"]';

const isOn = (control: Element) => control.isConnected && !control.matches(':disabled');

/**
 * Keeps the focus in a part of the page whose buttons disappear or are disabled when clicked. Put the returned props on the
 * element around that part. Whenever `change` has a new value, a lost focus returns to the last focused control. If that control
 * is gone or disabled, the focus moves to the selected tab. If there is no tab, it moves to the first control that matches the
 * CSS selector `next`.
 */
export function useFocusKeepingProps<Part extends HTMLElement = HTMLDivElement>(change: unknown, next = NEXT) {
  const part = useRef<Part>(null);
  const last = useRef<HTMLElement>(null);

  // Runs whenever `change` has a new value, because the focused element may have disappeared then.
  // biome-ignore lint/correctness/useExhaustiveDependencies: See above.
  useEffect(() => {
    const focused = document.activeElement;
    if (!last.current || (focused && focused !== document.body && isOn(focused))) return;
    const find = (which: string) => part.current?.querySelector<HTMLElement>(which);
    const isBack = isOn(last.current);
    const place = isBack ? last.current : (find('[aria-selected=true]') ?? find(next));
    // Doesn't scroll, because a user who clicked with the mouse continues reading where they are.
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
