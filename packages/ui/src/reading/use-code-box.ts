import { UNSEEN_MS } from '@orvane/ui-kit';
import { type CompositionEvent, useRef, useState } from 'react';

type MissingCode = {
  /** The code exactly as it was typed. */
  typed: string;
  problem: string;
  /** Whether the user has been told about this code when saving. It stops a save only once. */
  isTold: boolean;
};

type Box = {
  text: string;
  /** Whether the text is a code that wasn't found and was put back into the box. It is false once the user changes the text. */
  isGivenBack: boolean;
  /** Why the last item was found by its code but not added, or null. */
  note: string | null;
  missing: readonly MissingCode[];
};

type Saving = {
  /** Where the codes are added, such as "on the invoice". */
  place: string;
  /** The key or button that saves, as named in the message. */
  save: string;
  /** Whether the text names an item that has already been added. */
  isThere: (text: string) => boolean;
};

export type CodeBox = ReturnType<typeof useCodeBox>;

export const noItemText = (...typed: readonly string[]): string =>
  `No test or package matches ${typed.map(text => `“${text.trim()}”`).join(' or ')}.`;

/**
 * Returns the new text of the box after the user typed. Text typed after a code that Enter has already submitted (`ended`) starts
 * a new code.
 */
export const startNextCode = (ended: string | null, value: string): string =>
  ended !== null && value.startsWith(ended) ? value.slice(ended.length) : value;

/**
 * Whether an input method editor starts a word at the end of the box. The old text must be removed before the word starts,
 * otherwise its letters would appear twice.
 */
export const isComposingAtEnd = ({ currentTarget }: CompositionEvent<HTMLInputElement>): boolean =>
  currentTarget.selectionStart === currentTarget.value.length;

/**
 * Manages a text box that adds items by code: Enter submits a code and the next one can be typed. If codes weren't found or are
 * still in the box, saving is stopped once, since those items would be missing.
 */
export function useCodeBox() {
  const [box, setBox] = useState<Box>({ text: '', isGivenBack: false, note: null, missing: [] });
  // A ref with the latest state, because a save checks the codes as soon as the last lookup has finished, even before the next
  // render.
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
    /**
     * The error message to show. It concerns the last added code, the code in the box, or else the first code that wasn't found.
     */
    problem: box.note ?? shown?.problem ?? null,
    note: box.note,
    /** All codes that weren't found. For forms that don't name them one by one when saving. */
    missing: box.missing.map(({ typed }) => typed),
    type(value: string) {
      const { text, isGivenBack, missing } = latest.current;
      const next = startNextCode(isGivenBack ? text : null, value);
      // If the user starts a new code after one that wasn't found, the old code still counts as missing. If they change the old
      // code itself, it doesn't.
      change({ text: next, isGivenBack: false, note: null, missing: next === value ? without(text) : missing });
    },
    /** Called when an input method editor starts a word. */
    compose(event: CompositionEvent<HTMLInputElement>) {
      if (latest.current.isGivenBack && isComposingAtEnd(event)) change({ text: '', isGivenBack: false, note: null });
    },
    /**
     * Clears the box for the next code, even if the last one is still being looked up. `note` is shown until the user types
     * again.
     */
    empty: (note: string | null = null) => change({ text: '', isGivenBack: false, note }),
    /** Call this when a lookup has found the code. The code then no longer counts as missing. */
    found: (typed: string) => change({ missing: without(typed) }),
    /** Records that the code wasn't found, and puts it back into the box unless the user has started another one. */
    miss(typed: string, problem: string) {
      change({
        missing: withCode({ typed, problem, isTold: false }),
        ...(latest.current.text === '' && { text: typed, isGivenBack: true }),
      });
    },
    /** Drops the code whose message is shown. Other codes still count as not found. */
    dismiss() {
      const { text, note, missing } = latest.current;
      if (note) return change({ note: null });
      change({ text: '', isGivenBack: false, missing: without(text || (missing[0]?.typed ?? '')) });
    },
    /**
     * Call this after a save or after discarding changes. Drops the codes that the user was told about, but keeps those typed
     * since.
     */
    forgetTold() {
      const { text, missing } = latest.current;
      const isInBox = missing.some(({ typed, isTold }) => isTold && typed === text);
      change({ missing: missing.filter(({ isTold }) => !isTold), ...(isInBox && { text: '', isGivenBack: false }) });
    },
    /** Call this before each save. Returns true if the save must wait, and shows a message about one missing code at a time. */
    stopsSave({ place, save, isThere }: Saving): boolean {
      const { text, missing } = latest.current;
      // The second press of a quick double press doesn't count, because the user couldn't read the message yet.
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
