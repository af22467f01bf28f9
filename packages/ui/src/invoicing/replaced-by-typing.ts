import { physicalKeyOf } from '@orvane/ui-kit';
import type { FocusEvent, KeyboardEvent } from 'react';

type Box = HTMLInputElement | HTMLTextAreaElement;

/**
 * Properties for a text box with an amount. They select the amount when the box gets the focus, and when the user presses a key
 * that saves. If the amount is refused, typing then replaces it. Without this, typing 90 after a refused 500 would give 50090.
 */
export const REPLACED_BY_TYPING_PROPS = {
  onFocus: ({ currentTarget }: FocusEvent<Box>) => currentTarget.select(),
  onKeyDown(event: KeyboardEvent<Box>) {
    const prints = (event.ctrlKey || event.metaKey) && physicalKeyOf(event) === 'KeyP';
    if (event.key === 'Enter' || prints) event.currentTarget.select();
  },
};
