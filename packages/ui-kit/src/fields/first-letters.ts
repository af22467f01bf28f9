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
    if (!typesText(event)) return;
    const letter = event.key.toLowerCase();
    const before = event.timeStamp - word.current.at < ONE_WORD_MS ? word.current.text : '';
    const goesOn = before !== '' && options.some(({ label }) => label.toLowerCase().startsWith(before + letter));
    // Space is only searched for inside a label. Otherwise, it opens the list or chooses the option, as usual.
    if (letter === ' ' && !goesOn) return;
    event.preventDefault();
    const isAgain = !goesOn && before === letter;
    const text = isAgain ? letter : before + letter;
    const first = Math.max(0, options.findIndex(option => option.value === value) + (isAgain ? 1 : 0));
    const inTurn = [...options.slice(first), ...options.slice(0, first)];
    const found = inTurn.find(({ label }) => label.toLowerCase().startsWith(text));
    word.current = { text: found ? text : '', at: event.timeStamp };
    if (!found) ignoreTypingUntilNoticeClosed();
    else if (found.value !== value) onChange(found.value);
  };
}
