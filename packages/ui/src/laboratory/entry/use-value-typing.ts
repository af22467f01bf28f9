import type { CopiedParameter } from '@orvane/contracts';
import { useLatest } from '@orvane/ui-kit';
import { type ChangeEvent, type RefCallback, type SyntheticEvent, useCallback, useLayoutEffect, useRef } from 'react';

export type ValueControl = HTMLInputElement | HTMLTextAreaElement;

/** The first of a choice's options that the typed text begins. */
export function completion(options: readonly string[], typed: string): string | undefined {
  const begun = typed.toLowerCase();
  return typed === '' ? undefined : options.find(option => option.toLowerCase().startsWith(begun));
}

/** What a value's field needs to know where it stands, and to complete a choice as its first letters are typed. */
export function useValueTyping(
  { resultType, options }: Pick<CopiedParameter, 'resultType' | 'options'>,
  onText: (text: string) => void,
  fieldRef?: (field: ValueControl | null) => void,
) {
  const field = useRef<ValueControl | null>(null);
  /** How much of a completed text the person typed, until the field shows that text. */
  const typedLength = useRef<number | null>(null);
  const latestFieldRef = useLatest(fieldRef);

  useLayoutEffect(() => {
    if (typedLength.current === null) return;
    field.current?.setSelectionRange(typedLength.current, field.current.value.length);
    typedLength.current = null;
  });

  const ref: RefCallback<ValueControl> = useCallback(
    control => {
      field.current = control;
      latestFieldRef.current?.(control);
    },
    [latestFieldRef],
  );

  function complete({ currentTarget }: SyntheticEvent<ValueControl>) {
    const typed = currentTarget.value;
    const completed = completion(options, typed) ?? typed;
    if (completed !== typed) typedLength.current = typed.length;
    onText(completed);
  }
  const isChoice = resultType === 'choice';
  function onChange(event: ChangeEvent<ValueControl>) {
    if (isChoice && addsText(event.nativeEvent)) complete(event);
    else onText(event.currentTarget.value);
  }
  // Not before: the letters of a word that changes while it is composed come twice.
  return { ref, onChange, onCompositionEnd: isChoice ? complete : undefined };
}

const addsText = (event: Event): boolean =>
  event instanceof InputEvent && event.inputType.startsWith('insert') && !event.isComposing;
