import { UNSEEN_MS } from '@orvane/ui-kit';
import { useRef, useState } from 'react';

type MissingCode = {
  /** As it stood in the box. */
  typed: string;
  problem: string;
  /** It has stopped a save, and stops no other. */
  isTold: boolean;
};

type Box = {
  text: string;
  /** The text is a code that found nothing, and was not touched since. */
  isGivenBack: boolean;
  missing: readonly MissingCode[];
};

type CodeBoxInput = {
  /** Where its codes go, as in "on the invoice". */
  place: string;
  /** What saves, as the person presses it. */
  save: string;
  /** Whether a text names what is there already. */
  isThere: (text: string) => boolean;
};

/**
 * The text of a box that adds by code: Enter ends one, and the next begins. What found nothing, or still stands in the box, was
 * ordered all the same: a save that would leave it out is stopped once.
 */
export function useCodeBox({ place, save, isThere }: CodeBoxInput) {
  const [box, setBox] = useState<Box>({ text: '', isGivenBack: false, missing: [] });
  // Also readable before it is drawn again: a save asks as soon as the last code is looked up.
  const latest = useRef(box);
  const toldAt = useRef(Number.NEGATIVE_INFINITY);

  function change(next: Partial<Box>) {
    latest.current = { ...latest.current, ...next };
    setBox(latest.current);
  }
  const without = (typed: string) => latest.current.missing.filter(code => code.typed !== typed);
  const withCode = (code: MissingCode) => [...without(code.typed), code];

  function tell(code: Omit<MissingCode, 'isTold'>, isGivenBack: boolean): true {
    toldAt.current = performance.now();
    change({ text: code.typed, isGivenBack, missing: withCode({ ...code, isTold: true }) });
    return true;
  }

  const shown = box.missing.find(({ typed }) => typed === box.text) ?? box.missing[0];
  return {
    text: box.text,
    isGivenBack: box.isGivenBack,
    /** Of the code in the box, or else of the first that is missing. */
    problem: shown?.problem ?? null,
    type(value: string) {
      const { text, isGivenBack, missing } = latest.current;
      // What is typed behind a code that Enter has ended is the next one, and that code is still missing.
      const isNext = isGivenBack && value.startsWith(text);
      change({
        text: isNext ? value.slice(text.length) : value,
        isGivenBack: false,
        missing: isNext ? missing : without(text),
      });
    },
    /** Frees the box for the next code, while this one may still be looked up. */
    empty: () => change({ text: '', isGivenBack: false }),
    /** It is there now. */
    found: (typed: string) => change({ missing: without(typed) }),
    /** Gives the code back to the box, unless another was begun. */
    miss(typed: string, problem: string) {
      change({
        missing: withCode({ typed, problem, isTold: false }),
        ...(latest.current.text === '' && { text: typed, isGivenBack: true }),
      });
    },
    /** Gives up what the person sees; any other code is still missing. */
    dismiss() {
      const { text, missing } = latest.current;
      change({ text: '', isGivenBack: false, missing: without(text || (missing[0]?.typed ?? '')) });
    },
    /** Asked before each save. Names what it would leave out, one after the other, and has it in the box. */
    stopsSave(): boolean {
      const { text, missing } = latest.current;
      const inBox = missing.find(({ typed }) => typed === text);
      if (!inBox && text.trim() && !isThere(text.trim())) {
        const problem = `“${text.trim()}” isn’t ${place}. Press Enter to add it, or ${save} again to save without it.`;
        return tell({ typed: text, problem }, false);
      }
      const next = inBox?.isTold === false ? inBox : missing.find(({ isTold }) => !isTold);
      if (next) return tell({ ...next, problem: `${next.problem} Press ${save} again to save without it.` }, true);
      // The second of a double press was made before anything was told.
      return missing.length > 0 && performance.now() - toldAt.current < UNSEEN_MS;
    },
  };
}
