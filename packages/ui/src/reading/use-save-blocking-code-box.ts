import { UNSEEN_MS } from '@orvane/ui-kit';
import { type CompositionEvent, useRef, useState } from 'react';

type MissingCode = {
  /** The code exactly as it was typed. */
  typed: string;
  problem: string;
  /** Whether a save was already stopped to warn the user that this typed code wasn't added. The next save isn't stopped again. */
  isTold: boolean;
};

type Box = {
  text: string;
  /** Whether the text is a code that wasn't found and was put back into the box. It is false once the user changes the text. */
  isGivenBack: boolean;
  /** The reason why the last item wasn't added although its code was found, or null. */
  note: string | null;
  missing: readonly MissingCode[];
};

type Saving = {
  /** Where the codes are added, such as "on the invoice". */
  place: string;
  /** The key or button that saves, such as "Ctrl+Enter". It is named in the warning that a test or package wasn't added. */
  save: string;
  /** Whether the text names a test or package that has already been added, for example to the invoice. */
  isThere: (text: string) => boolean;
};

export type CodeBox = ReturnType<typeof useSaveBlockingCodeBox>;

export const noItemText = (...typed: readonly string[]): string =>
  `No test or package matches ${typed.map(text => `“${text.trim()}”`).join(' or ')}.`;

/**
 * Returns the new text of the box. `ended` is a submitted code that is still in the box, or null. If the user types after this
 * code, only the new text stays.
 */
export const startNextCode = (ended: string | null, value: string): string =>
  ended !== null && value.startsWith(ended) ? value.slice(ended.length) : value;

/**
 * Whether the user starts to compose a word with an input method editor at the end of the box. If the box still contains a code
 * that Enter has submitted, the caller must remove that code now. Removing it during the composition would duplicate letters.
 */
export const isComposingAtEnd = ({ currentTarget }: CompositionEvent<HTMLInputElement>): boolean =>
  currentTarget.selectionStart === currentTarget.value.length;

/**
 * Manages a text box that adds items by code: Enter submits a code, and the next one can be typed. If a typed code hasn't been
 * added, the first attempt to save only shows a warning.
 */
export function useSaveBlockingCodeBox() {
  const [box, setBox] = useState<Box>({ text: '', isGivenBack: false, note: null, missing: [] });
  // A ref with the latest state. A save checks for unknown test codes as soon as the last typed code has been looked up, even
  // before the next render.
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
     * The error message to show. If there are several, `note` comes first, then the message about the code in the box, then the
     * oldest other message.
     */
    problem: box.note ?? shown?.problem ?? null,
    note: box.note,
    /** All codes that weren't found, for forms that list them in one message. */
    missing: box.missing.map(({ typed }) => typed),
    type(value: string) {
      const { text, isGivenBack, missing } = latest.current;
      const next = startNextCode(isGivenBack ? text : null, value);
      // Saving warns about each code that wasn't found. A code is removed from this warning if the user corrects it, but not if
      // they type a new code after it.
      change({ text: next, isGivenBack: false, note: null, missing: next === value ? without(text) : missing });
    },
    /**
     * Call this when the user starts to compose a word with an input method editor. A code that wasn't found is then removed from
     * the box, because the word starts a new code.
     */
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
    /** Notes that the typed code wasn't found, and puts it back into the box if the box is still empty. */
    miss(typed: string, problem: string) {
      change({
        missing: withCode({ typed, problem, isTold: false }),
        ...(latest.current.text === '' && { text: typed, isGivenBack: true }),
      });
    },
    /**
     * Clears the box and closes its error message. If the message was about a code that wasn't found, saving no longer warns
     * about that code.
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
    /**
     * Call this before each save. If a typed code of a test or package hasn't been added, this shows a message about it and
     * returns true. The save must then wait.
     */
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
