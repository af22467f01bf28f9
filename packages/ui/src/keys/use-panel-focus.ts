import { isFocusLost } from '@orvane/ui-kit';
import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { useHasTypedElsewhere } from './is-typing.ts';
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
  /**
   * The element that had the focus when loading began. A panel that appears after loading takes the focus only if the user hasn't
   * moved it since.
   */
  openedFrom?: Element | null | undefined;
  /** True if the panel also takes the focus when it appears while no element has the focus. */
  takesFreeFocus?: boolean;
};

/**
 * Moves the focus to a panel on request, and when the focused control was disabled or removed. The panel's shortcuts only work
 * while the focus is inside it. If the panel contains an enabled button with `data-main-step`, that button gets the focus. A
 * request is ignored if the user has started typing somewhere else.
 */
export function usePanelFocus<Panel extends HTMLElement>({
  ask,
  change = '',
  isReady = true,
  openedFrom,
  takesFreeFocus = false,
}: PanelFocus): RefObject<Panel | null> {
  const panel = useRef<Panel>(null);
  /** The last `ask` that was handled. Null until the panel is ready for the first time. */
  const seenAsk = useRef<number>(null);
  const typesElsewhere = useHasTypedElsewhere(ask);

  function focusPanel() {
    const mainButton = panel.current?.querySelector<HTMLElement>('[data-main-step]:enabled');
    if (mainButton) mainButton.focus();
    else panel.current?.focus({ preventScroll: true });
  }
  useLostFocus(`${change} ${isReady}`, () => isReady && seenAsk.current !== null && focusPanel());

  const handleAsk = useEffectEvent((ask: number) => {
    const isFirst = seenAsk.current === null;
    const hasMovedOn = isFirst && openedFrom !== undefined && document.activeElement !== openedFrom && !isFocusLost();
    const isAsked = ask > (seenAsk.current ?? 0) && !hasMovedOn && !typesElsewhere();
    seenAsk.current = ask;
    if (isAsked || (isFirst && takesFreeFocus && isFocusLost())) focusPanel();
  });
  useEffect(() => {
    if (isReady) handleAsk(ask);
  }, [ask, isReady]);

  return panel;
}
