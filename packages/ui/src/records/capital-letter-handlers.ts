import type { ChangeEvent, SyntheticEvent } from 'react';

type Box = HTMLInputElement;

/**
 * Event handlers for a text box that changes its text to capital letters. With an input method editor, this happens once a word
 * is complete.
 */
export function capitalLetterHandlers(onText: (text: string) => void) {
  function write({ currentTarget: box }: SyntheticEvent<Box>) {
    const at = box.selectionStart;
    // Changes the text box directly. If only React updated the text, the cursor would jump to the end.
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
