import { UNSEEN_MS } from '@orvane/ui-kit';
import { type CompositionEvent, useRef, useState } from 'react';

type MissingCode = {
  /** The code exactly as it was typed. */
  typed: string;
  problem: string;
  /**
   * Whether the user has already been warned that nothing was added for this code. The warning stops only the first attempt to
   * save.
   */
  isTold: boolean;
};

type Box = {
  text: string;
  /**
   * Whether the text is a test code that wasn't found. Enter had cleared the box, and the code was put back. False once the user
   * changes the text.
   */
  isGivenBack: boolean;
  /** The message if the last typed code was found but its test or package couldn't be added. Otherwise null. */
  note: string | null;
  missing: readonly MissingCode[];
};

type Saving = {
  /** Where tests are added, such as "on the invoice". This is used in the warning that a typed test hasn't been added. */
  place: string;
  /**
   * The key or button that saves, such as "Ctrl+Enter". If the user typed a test but didn't add it, a message says to press this
   * again to save without the test.
   */
  save: string;
  /** Whether the text is the code of a test or package that has already been added, for example to the invoice. */
  isThere: (text: string) => boolean;
};

export type CodeBox = ReturnType<typeof useTestCodeBox>;

export const noItemText = (...typed: readonly string[]): string =>
  `No test or package matches ${typed.map(text => `“${text.trim()}”`).join(' or ')}.`;

/**
 * Removes the previous code from the text of the search box when the user types the next code after it. `ended` is the code that
 * Enter has already submitted, or null.
 */
export const startNextCode = (ended: string | null, value: string): string =>
  ended !== null && value.startsWith(ended) ? value.slice(ended.length) : value;

/**
 * Whether the user starts to compose a word (with an input method) at the end of the box. The previous test code must then be
 * removed before the first letter, because changing the text during the composition would duplicate letters.
 */
export const isComposingAtEnd = ({ currentTarget }: CompositionEvent<HTMLInputElement>): boolean =>
  currentTarget.selectionStart === currentTarget.value.length;

/**
 * Manages a text box that adds tests and packages by code: Enter submits a code, and the next one can be typed. If a typed code
 * hasn't been added, the first attempt to save the form only shows a warning. The next attempt saves it without the code.
 */
export function useTestCodeBox() {
  const [box, setBox] = useState<Box>({ text: '', isGivenBack: false, note: null, missing: [] });
  // A ref with the latest state. `stopsSave` may be called before the next render, when `box` is still out of date.
  const latest = useRef(box);
  const toldAt = useRef(Number.NEGATIVE_INFINITY);

  function change(next: Partial<Box>) {
    latest.current = { ...latest.current, ...next };
    setBox(latest.current);
  }
  const isWarningUnseen = () => performance.now() - toldAt.current < UNSEEN_MS;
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
     * The error message to show at the text box. If `note` is set, it is shown instead of the warnings about codes that weren't
     * found.
     */
    problem: box.note ?? shown?.problem ?? null,
    note: box.note,
    /** All codes that weren't found, for forms that list them in one message. */
    missing: box.missing.map(({ typed }) => typed),
    type(value: string) {
      const { text, isGivenBack, missing } = latest.current;
      const next = startNextCode(isGivenBack ? text : null, value);
      // If the user corrects a code that wasn't found, its warning disappears. If the user types the next code after the old one,
      // the warning stays.
      change({ text: next, isGivenBack: false, note: null, missing: next === value ? without(text) : missing });
    },
    /**
     * Call this at `compositionstart`. If the box still contains a code that wasn't found, and the user types the next code after
     * it, the old code is removed.
     */
    compose(event: CompositionEvent<HTMLInputElement>) {
      if (latest.current.isGivenBack && isComposingAtEnd(event)) change({ text: '', isGivenBack: false, note: null });
    },
    /**
     * Clears the box for the next code, even if the last one is still being looked up. `note` is shown until the user types
     * again.
     */
    empty: (note: string | null = null) => change({ text: '', isGivenBack: false, note }),
    /**
     * Call this when a lookup has found the typed test code. If an earlier lookup didn't find this code, the warning about it is
     * removed.
     */
    found: (typed: string) => change({ missing: without(typed) }),
    /**
     * Remembers that the typed code wasn't found, and puts it back into the box, which Enter had cleared. If the user has already
     * typed more, the box stays as it is.
     */
    miss(typed: string, problem: string) {
      change({
        missing: withCode({ typed, problem, isTold: false }),
        ...(latest.current.text === '' && { text: typed, isGivenBack: true }),
      });
    },
    /**
     * Removes one message: `note` if it is set. Otherwise, clears the text box and removes the warning about its code. If the box
     * is already empty, removes the oldest warning.
     */
    dismiss() {
      const { text, note, missing } = latest.current;
      if (note) return change({ note: null });
      change({ text: '', isGivenBack: false, missing: without(text || (missing[0]?.typed ?? '')) });
    },
    /**
     * Removes the unknown codes that the user has already been warned about. Call this after a save or after discarding changes.
     */
    forgetTold() {
      const { text, missing } = latest.current;
      const isInBox = missing.some(({ typed, isTold }) => isTold && typed === text);
      change({ missing: missing.filter(({ isTold }) => !isTold), ...(isInBox && { text: '', isGivenBack: false }) });
    },
    /** Whether `stopsSave` has just shown a warning, so that the user can't have read it yet. */
    isWarningUnseen,
    /**
     * Call this before saving the form, and don't save if it returns true. It warns once about each test code that the user typed
     * but that wasn't added to the form.
     */
    stopsSave({ place, save, isThere }: Saving): boolean {
      const { text, missing } = latest.current;
      // The first press of the save button or key may show a warning. A second press right after it is ignored, because the user
      // couldn't read the warning yet.
      if (missing.length > 0 && isWarningUnseen()) return true;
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
