import type { CopiedParameter } from '@orvane/contracts';
import { type SyntheticEvent, useLayoutEffect, useRef } from 'react';

export type ValueControl = HTMLInputElement | HTMLTextAreaElement;

/**
 * Returns the option that was typed in full, or else the first one that begins with the typed text. Letter case only matters if
 * two options differ in nothing else.
 */
export function completion(options: readonly string[], typed: string): string | undefined {
  if (typed === '') return undefined;
  const begun = typed.toLowerCase();
  return (
    options.find(option => option === typed) ??
    options.find(option => option.toLowerCase() === begun) ??
    options.find(option => option.toLowerCase().startsWith(begun))
  );
}

/**
 * Provides the ref and the event handlers of a value's field. If the value has fixed options, the typed text is completed to the
 * first match.
 */
export function useValueTyping(
  { resultType, options }: Pick<CopiedParameter, 'resultType' | 'options'>,
  onText: (text: string) => void,
) {
  const ref = useRef<ValueControl>(null);
  /**
   * How many letters the user typed before the field completed the text. The added letters are selected, so typing replaces them.
   */
  const typedLength = useRef<number | null>(null);

  useLayoutEffect(() => {
    if (typedLength.current === null) return;
    ref.current?.setSelectionRange(typedLength.current, ref.current.value.length);
    typedLength.current = null;
  });

  function complete({ currentTarget }: SyntheticEvent<ValueControl>) {
    const typed = currentTarget.value;
    const completed = completion(options, typed) ?? typed;
    if (completed !== typed) typedLength.current = typed.length;
    onText(completed);
  }
  const isChoice = resultType === 'choice';
  function onChange(event: SyntheticEvent<ValueControl>) {
    if (isChoice && addsText(event.nativeEvent)) complete(event);
    else onText(event.currentTarget.value);
  }
  // With an input method (IME), the typed text is completed to one of the choices only after the word is finished. Changing the
  // text earlier would insert its letters twice.
  return {
    ref,
    onChange,
    // `onChange` isn't called if the user types the same text that the field already shows. This must count too: a repeated
    // measurement may have the same result, and a calculated value must no longer follow its formula.
    onInput: onChange,
    onCompositionEnd: isChoice ? complete : undefined,
  };
}

const addsText = (event: Event): boolean =>
  event instanceof InputEvent && event.inputType.startsWith('insert') && !event.isComposing;
