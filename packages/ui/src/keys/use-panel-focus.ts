import { isFocusLost } from '@orvane/ui-kit';
import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { useFocusRequest } from './use-focus-request.ts';
import { useLostFocus } from './use-lost-focus.ts';

type PanelFocus = {
  /** Each increase of this number moves the focus to the panel. */
  ask: number;
  /**
   * A text that changes whenever a control of the panel may have been disabled or removed. After each change, the hook checks
   * whether the focus was lost.
   */
  change?: string;
  /** False while the panel is loading or shows a question. A request to move the focus then waits. */
  isReady?: boolean;
  /** True if the panel also takes the focus when it appears while no element has the focus. */
  takesFreeFocus?: boolean;
};

/**
 * Moves the focus to a panel on request, and when the focused control was disabled or removed. The panel's shortcuts only work
 * while the focus is inside it. A request is ignored if the user has gone elsewhere meanwhile.
 */
export function usePanelFocus<Panel extends HTMLElement>({
  ask,
  change = '',
  isReady = true,
  takesFreeFocus = false,
}: PanelFocus): RefObject<Panel | null> {
  const panel = useRef<Panel>(null);
  const hasBeenReady = useRef(false);
  const { endFocusRequest } = useFocusRequest(ask);
  useLostFocus(`${change} ${isReady}`, () => isReady && hasBeenReady.current && focusPanel(panel.current));

  const takeFocus = useEffectEvent(() => {
    const isFree = !hasBeenReady.current && takesFreeFocus && isFocusLost();
    if (endFocusRequest() || isFree) focusPanel(panel.current);
    hasBeenReady.current = true;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: Each increase of `ask` is a new request.
  useEffect(() => {
    if (isReady) takeFocus();
  }, [ask, isReady]);

  return panel;
}

/** Moves the focus to the panel's enabled button with `data-main-step`, or else to the panel itself. */
export function focusPanel(panel: HTMLElement | null): void {
  const mainButton = panel?.querySelector<HTMLElement>('[data-main-step]:enabled');
  if (mainButton) mainButton.focus();
  else panel?.focus({ preventScroll: true });
}
