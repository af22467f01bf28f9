import { type KeyboardEvent, useRef } from 'react';
import { ignoreTypingUntilNoticeClosed } from '../presses/notice.ts';
import { typesText } from '../presses/which-key.ts';

/** Letters typed within this many milliseconds of each other are one search text. */
const ONE_WORD_MS = 1000;

type Choices<Value extends string> = {
  value: string;
  options: readonly { value: Value; label: string }[];
  onChange: (value: Value) => void;
};

/**
 * Returns a key handler that selects an option by its first letters. If the selected option already matches, it stays selected.
 * If Cash is selected and Card comes next, "c" keeps Cash, while the browser's own search would select Card. Another "c" within a
 * second selects Card. A letter that matches no option brings the notice about ignored keys, because Enter would otherwise take
 * the option that was selected before.
 */
export function useFirstLetterSearch() {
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
    if (!found) ignoreTypingUntilNoticeClosed();
    else if (found.value !== value) onChange(found.value);
  };
}
