import { type RefObject, useCallback, useEffect, useLayoutEffect, useRef } from 'react';
import { TEXT_BOX_SELECTOR } from './single-letter-shortcut-of.ts';

/**
 * Whether the focus is in a text box or an open menu. Parts that load later must not take the focus from there. Otherwise the next
 * letters would act as shortcut keys, or the menu would close.
 */
export const isTypingOrInMenu = (): boolean => document.activeElement?.closest(`${TEXT_BOX_SELECTOR}, [popover]`) != null;

const ACTS = ['keydown', 'pointerdown', 'input'] as const;

/**
 * Returns a function that tells whether the user has moved to another text box or a menu since `ask` changed. Change `ask` with each
 * request to move the focus. If the program itself focused the text box, it counts only if the user has pressed a key or clicked
 * since `ask` changed.
 */
export function useHasTypedElsewhere(ask: unknown): () => boolean {
  const from = useRef<Element | null>(null);
  const hasActed = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: Forgets what the user did before `ask` changed.
  useLayoutEffect(() => {
    from.current = document.activeElement;
    hasActed.current = false;
    const act = () => {
      hasActed.current = true;
    };
    for (const name of ACTS) window.addEventListener(name, act, true);
    return () => {
      for (const name of ACTS) window.removeEventListener(name, act, true);
    };
  }, [ask]);
  return useCallback(() => hasActed.current && isTypingOrInMenu() && document.activeElement !== from.current, []);
}

/**
 * `ask` holds a waiting request to move the focus away from the element `from`. If the user types or presses Esc in that element,
 * the request is cancelled and the focus stays there.
 */
export function useFocusRequestEndedByTyping(ask: RefObject<{ from: Element | null } | null>): void {
  useEffect(() => {
    const end = (event: Event) => {
      const isOtherKey = event instanceof KeyboardEvent && event.key !== 'Escape';
      if (!isOtherKey && event.target === ask.current?.from) ask.current = null;
    };
    for (const name of ['input', 'keydown']) window.addEventListener(name, end, true);
    return () => {
      for (const name of ['input', 'keydown']) window.removeEventListener(name, end, true);
    };
  }, [ask]);
}
