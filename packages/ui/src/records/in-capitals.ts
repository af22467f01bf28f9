import type { ChangeEvent, SyntheticEvent } from 'react';

type Box = HTMLInputElement;

/** For a box whose letters all become capitals, once a word is composed. */
export function inCapitals(onText: (text: string) => void) {
  function write({ currentTarget: box }: SyntheticEvent<Box>) {
    const at = box.selectionStart;
    // In the box itself first, or the text changing its letters would send the cursor to the end.
    box.value = box.value.toUpperCase();
    box.setSelectionRange(at, at);
    onText(box.value);
  }
  function onChange(event: ChangeEvent<Box>) {
    const { nativeEvent } = event;
    if (nativeEvent instanceof InputEvent && nativeEvent.isComposing) onText(event.currentTarget.value);
    else write(event);
  }
  return { onChange, onCompositionEnd: write };
}
