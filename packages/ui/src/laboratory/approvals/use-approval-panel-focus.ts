import { isFocusLost } from '@orvane/ui-kit';
import { type FocusEvent, type KeyboardEvent, type RefObject, useLayoutEffect, useRef } from 'react';
import { useFocusRequest } from '../../keys/use-focus-request.ts';

type Choosers = {
  /**
   * A counter. Each increase moves the focus to the first test once the tests are loaded, or to the panel if no test waits. 0
   * cancels a request that still waits for this.
   */
  focusAsk: number;
  /** The number of tests that are shown. */
  tests: number;
  /** True while no dialog is open and no test is loading. */
  isFree: boolean;
  /** The ids of the tests that the user still expects to decide, even if a colleague has decided them. */
  expected: RefObject<ReadonlySet<string>>;
};

/**
 * Keeps the focus in the panel with the tests that wait for approval. After the user's own decision, the next test gets the focus.
 * If a colleague decides the focused test, the panel itself gets it. The user's next shortcut then can't act on the wrong test.
 */
export function useApprovalPanelFocus({ focusAsk, tests, isFree, expected }: Choosers) {
  const panel = useRef<HTMLDivElement>(null);
  /** The test that had the focus last, and its position. Null once the user has moved the focus out of the panel. */
  const last = useRef<{ id: string | undefined; at: number } | null>(null);
  const choosers = () => [...(panel.current?.querySelectorAll<HTMLElement>('[data-chooser]') ?? [])];
  /** Finds the test that had the focus last, or the one that is in its place now. */
  function findLastOrNext() {
    const all = choosers();
    const { id, at } = last.current ?? { at: 0 };
    return all.find(({ dataset }) => dataset.chooser === id) ?? all[Math.min(at, all.length - 1)];
  }
  const { endFocusRequest } = useFocusRequest(focusAsk);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `choosers` and `findLastOrNext` only read refs and the page, so old versions of them work too.
  useLayoutEffect(() => {
    if (!isFree) return;
    if (endFocusRequest()) {
      (choosers()[0] ?? panel.current)?.focus();
    } else if (last.current !== null && isFocusLost()) {
      const { id = '' } = last.current;
      const found = findLastOrNext();
      const hasColleagueDecided = found?.dataset.chooser !== id && expected.current.has(id);
      (hasColleagueDecided || !found ? panel.current : found)?.focus();
    }
  }, [focusAsk, tests, isFree, expected, endFocusRequest]);

  return {
    panel: {
      ref: panel,
      tabIndex: -1,
      onFocus({ target }: FocusEvent) {
        if (target === panel.current || !panel.current?.contains(target)) return;
        const all = choosers();
        // The button that approves several tests stands above them, and counts as the first one.
        const at = Math.max(
          0,
          all.findIndex(one => one.closest('section')?.contains(target)),
        );
        last.current = { id: all[at]?.dataset.chooser, at };
      },
      onBlur({ relatedTarget }: FocusEvent) {
        if (relatedTarget && !panel.current?.contains(relatedTarget) && !relatedTarget.closest('dialog')) last.current = null;
      },
      onKeyDown({ key, target }: KeyboardEvent) {
        if (target === panel.current && key.startsWith('Arrow')) findLastOrNext()?.focus();
      },
    },
    /** Returns whether there was another test to focus. */
    move(from: HTMLElement, by: 1 | -1): boolean {
      const all = choosers();
      const next = all[all.findIndex(chooser => from.contains(chooser)) + by];
      next?.focus();
      return next !== undefined;
    },
  };
}
