import { type KeyboardEvent, useRef } from 'react';
import { typesText } from '../presses/hear-presses.ts';

/** Letters typed closer together than this, in ms, are one word. */
const ONE_WORD_MS = 1000;

type Choices<Value extends string> = {
  value: string;
  options: readonly { value: Value; label: string }[];
  onChange: (value: Value) => void;
};

/**
 * Finds a choice by its first letters. Those of the one that stands there leave it: the engine would make Cash a Card by "c". One
 * letter pressed again and again goes through all that begin with it.
 */
export function useFirstLetters() {
  const word = useRef({ text: '', at: Number.NEGATIVE_INFINITY });
  return <Value extends string>(event: KeyboardEvent, { value, options, onChange }: Choices<Value>) => {
    const { text, at } = word.current;
    const goesOn = event.timeStamp - at < ONE_WORD_MS;
    if (!typesText(event) || (event.key === ' ' && !goesOn)) return;
    event.preventDefault();
    const letter = event.key.toLowerCase();
    const isAgain = goesOn && text === letter;
    word.current = { text: goesOn && !isAgain ? text + letter : letter, at: event.timeStamp };
    const first = Math.max(0, options.findIndex(option => option.value === value) + (isAgain ? 1 : 0));
    const inTurn = [...options.slice(first), ...options.slice(0, first)];
    const found = inTurn.find(({ label }) => label.toLowerCase().startsWith(word.current.text));
    if (found && found.value !== value) onChange(found.value);
  };
}
