import { type FocusEvent, useLayoutEffect, useRef } from 'react';
import { useTypesElsewhere } from '../../keys/is-typing.ts';

type Choosers = {
  /** Raised, it takes the focus to the first test once there is one. */
  focusAsk: number;
  /** How many tests are shown. */
  tests: number;
  /** No dialog stands over them. */
  isFree: boolean;
};

/** Keeps the keys alive among the tests: a decided one goes away from under the focus, and the next takes it. */
export function useChoosers({ focusAsk, tests, isFree }: Choosers) {
  const panel = useRef<HTMLDivElement>(null);
  const answeredAsk = useRef(0);
  /** The place of the test that had the focus; none once the person has gone elsewhere. */
  const at = useRef<number | null>(null);
  const choosers = () => [...(panel.current?.querySelectorAll<HTMLElement>('[data-chooser]') ?? [])];
  const focusAt = (place: number) => choosers().at(place)?.focus();
  const latestFocusAt = useRef(focusAt);
  latestFocusAt.current = focusAt;
  const typesElsewhere = useTypesElsewhere(focusAsk);

  useLayoutEffect(() => {
    if (tests === 0 || !isFree) return;
    if (focusAsk > answeredAsk.current) {
      if (!typesElsewhere()) latestFocusAt.current(0);
    } else if (at.current !== null && document.activeElement === document.body) {
      latestFocusAt.current(Math.min(at.current, tests - 1));
    }
    answeredAsk.current = focusAsk;
  }, [focusAsk, tests, isFree, typesElsewhere]);

  return {
    panel: {
      ref: panel,
      onFocus({ target }: FocusEvent) {
        const place = choosers().findIndex(chooser => chooser.closest('section')?.contains(target));
        if (panel.current?.contains(target)) at.current = Math.max(0, place);
      },
      onBlur({ relatedTarget }: FocusEvent) {
        if (relatedTarget && !panel.current?.contains(relatedTarget) && !relatedTarget.closest('dialog')) at.current = null;
      },
    },
    move: (from: HTMLElement, by: 1 | -1) => {
      const all = choosers();
      all[all.findIndex(chooser => from.contains(chooser)) + by]?.focus();
    },
  };
}
