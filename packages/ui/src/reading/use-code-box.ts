import { UNSEEN_MS } from '@orvane/ui-kit';
import { type CompositionEvent, useRef, useState } from 'react';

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
  /** Why the last code added nothing though it was found. */
  note: string | null;
  missing: readonly MissingCode[];
};

type Saving = {
  /** Where its codes go, as in "on the invoice". */
  place: string;
  /** What saves, as the person presses it. */
  save: string;
  /** Whether a text names what is there already. */
  isThere: (text: string) => boolean;
};

export type CodeBox = ReturnType<typeof useCodeBox>;

export const noItemText = (...typed: readonly string[]): string =>
  `No test or package matches ${typed.map(text => `“${text.trim()}”`).join(' or ')}.`;

/** What a box holds after a change: what is typed behind a code that Enter has `ended` is the next one. */
export const typedAfter = (ended: string | null, value: string): string =>
  ended !== null && value.startsWith(ended) ? value.slice(ended.length) : value;

/** Whether a word is to be composed behind what stands in a box: taken out only under it, that would have its letters come twice. */
export const composesBehind = ({ currentTarget }: CompositionEvent<HTMLInputElement>): boolean =>
  currentTarget.selectionStart === currentTarget.value.length;

/**
 * The text of a box that adds by code: Enter ends one, and the next begins. What found nothing, or still stands in the box, was
 * ordered all the same: a save that would leave it out is stopped once.
 */
export function useCodeBox() {
  const [box, setBox] = useState<Box>({ text: '', isGivenBack: false, note: null, missing: [] });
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
    change({ text: code.typed, isGivenBack, note: null, missing: withCode({ ...code, isTold: true }) });
    return true;
  }

  const shown = box.missing.find(({ typed }) => typed === box.text) ?? box.missing[0];
  return {
    text: box.text,
    isGivenBack: box.isGivenBack,
    /** Of the code added last, of the one in the box, or else of the first that is missing. */
    problem: box.note ?? shown?.problem ?? null,
    note: box.note,
    /** All codes that are missing, where no save names them one after the other. */
    missing: box.missing.map(({ typed }) => typed),
    type(value: string) {
      const { text, isGivenBack, missing } = latest.current;
      const next = typedAfter(isGivenBack ? text : null, value);
      // Where the next one begins, the code before it is still missing.
      change({ text: next, isGivenBack: false, note: null, missing: next === value ? without(text) : missing });
    },
    /** A word begins to be composed. */
    compose(event: CompositionEvent<HTMLInputElement>) {
      if (latest.current.isGivenBack && composesBehind(event)) change({ text: '', isGivenBack: false, note: null });
    },
    /** Frees the box for the next code, while this one may still be looked up. The note stands until that is typed. */
    empty: (note: string | null = null) => change({ text: '', isGivenBack: false, note }),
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
      const { text, note, missing } = latest.current;
      if (note) return change({ note: null });
      change({ text: '', isGivenBack: false, missing: without(text || (missing[0]?.typed ?? '')) });
    },
    /** After a save, or once the changes are discarded: what was told is given up knowingly. What was typed since stays. */
    forgetTold() {
      const { text, missing } = latest.current;
      const isInBox = missing.some(({ typed, isTold }) => isTold && typed === text);
      change({ missing: missing.filter(({ isTold }) => !isTold), ...(isInBox && { text: '', isGivenBack: false }) });
    },
    /** Asked before each save. Names what it would leave out, one after the other, and has it in the box. */
    stopsSave({ place, save, isThere }: Saving): boolean {
      const { text, missing } = latest.current;
      // The second of a double press was made before anything was told.
      if (missing.length > 0 && performance.now() - toldAt.current < UNSEEN_MS) return true;
      const inBox = missing.find(({ typed }) => typed === text);
      if (!inBox && text.trim() && !isThere(text.trim())) {
        const problem = `“${text.trim()}” isn’t ${place}. Press Enter to add it, or ${save} again to save without it.`;
        return tell({ typed: text, problem }, false);
      }
      const next = inBox?.isTold === false ? inBox : missing.find(({ isTold }) => !isTold);
      return next ? tell({ ...next, problem: `${next.problem} Press ${save} again to save without it.` }, true) : false;
    },
  };
}
