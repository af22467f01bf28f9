import { isFocusLost } from '@orvane/ui-kit';
import { type FocusEvent, type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import { useHasTypedElsewhere } from '../../keys/is-typing.ts';

type Choosers = {
  /**
   * A counter. Each increase moves the focus to the first test, as soon as a test is shown. 0 cancels a request that still waits
   * for this.
   */
  focusAsk: number;
  /** The number of tests that are shown. */
  tests: number;
  /** True while no dialog is open. */
  isFree: boolean;
};

/**
 * Keeps the focus in the panel with the tests that wait for approval. If a colleague approves the focused test or sends it back,
 * the panel itself gets the focus. The user's next shortcut then can't act on the wrong test.
 */
export function useApprovalPanelFocus({ focusAsk, tests, isFree }: Choosers) {
  const panel = useRef<HTMLDivElement>(null);
  const answeredAsk = useRef(0);
  /** The test that had the focus last, and its position. Null once the user has moved the focus out of the panel. */
  const last = useRef<{ id: string | undefined; at: number } | null>(null);
  const leadsOn = useRef(false);
  const choosers = () => [...(panel.current?.querySelectorAll<HTMLElement>('[data-chooser]') ?? [])];
  function focusNext() {
    const all = choosers();
    const { id, at } = last.current ?? { at: 0 };
    const same = all.find(({ dataset }) => dataset.chooser === id);
    (same ?? (leadsOn.current ? all[Math.min(at, all.length - 1)] : panel.current))?.focus();
    leadsOn.current = false;
  }
  const typesElsewhere = useHasTypedElsewhere(focusAsk);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `choosers` and `focusNext` only read refs and the page, so old versions of them work too.
  useLayoutEffect(() => {
    if (focusAsk === 0) answeredAsk.current = 0;
    if (tests === 0 || !isFree) return;
    if (focusAsk > answeredAsk.current) {
      if (!typesElsewhere()) choosers()[0]?.focus();
    } else if (last.current !== null && isFocusLost()) {
      focusNext();
    }
    answeredAsk.current = focusAsk;
  }, [focusAsk, tests, isFree, typesElsewhere]);

  return {
    panel: {
      ref: panel,
      tabIndex: -1,
      onFocus({ target }: FocusEvent) {
        if (target === panel.current || !panel.current?.contains(target)) return;
        const at = choosers().findIndex(chooser => chooser.closest('section')?.contains(target));
        last.current = { id: choosers()[at]?.dataset.chooser, at: Math.max(0, at) };
      },
      onBlur({ relatedTarget }: FocusEvent) {
        if (relatedTarget && !panel.current?.contains(relatedTarget) && !relatedTarget.closest('dialog')) last.current = null;
      },
      onKeyDown({ key, target }: KeyboardEvent) {
        if (target !== panel.current || !key.startsWith('Arrow')) return;
        leadsOn.current = true;
        focusNext();
      },
    },
    /** Returns whether there was another test to focus. */
    move(from: HTMLElement, by: 1 | -1): boolean {
      const all = choosers();
      const next = all[all.findIndex(chooser => from.contains(chooser)) + by];
      next?.focus();
      return next !== undefined;
    },
    /** Called when the user has approved a test or sent it back. The next test will get the focus. */
    leadOn() {
      leadsOn.current = true;
    },
  };
}
