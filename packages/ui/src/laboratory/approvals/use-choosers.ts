import { isFocusLost } from '@orvane/ui-kit';
import { type FocusEvent, type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import { useTypesElsewhere } from '../../keys/is-typing.ts';

type Choosers = {
  /** Raised, it takes the focus to the first test once there is one. */
  focusAsk: number;
  /** How many tests are shown. */
  tests: number;
  /** No dialog stands over them. */
  isFree: boolean;
};

/**
 * Keeps the keys alive among the tests. One decided here goes away from under the focus, and the next takes it; after a
 * colleague's decision none has it until an arrow leads on, or a letter meant for the last one would decide another.
 */
export function useChoosers({ focusAsk, tests, isFree }: Choosers) {
  const panel = useRef<HTMLDivElement>(null);
  const answeredAsk = useRef(0);
  /** The test that had the focus, and its place; none once the person has gone elsewhere. */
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
  const typesElsewhere = useTypesElsewhere(focusAsk);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `choosers` and `focusNext` read the page, so those of any render do.
  useLayoutEffect(() => {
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
    move: (from: HTMLElement, by: 1 | -1) => {
      const all = choosers();
      all[all.findIndex(chooser => from.contains(chooser)) + by]?.focus();
    },
    /** The test in hand was decided here. */
    leadOn() {
      leadsOn.current = true;
    },
  };
}
