import type { LetterheadElement } from '@orvane/contracts';

export const KIND: Readonly<Record<LetterheadElement['kind'], string>> = {
  text: 'Text',
  picture: 'Picture',
  box: 'Box',
  line: 'Line',
};

/** Returns the first line of a text element. If that line is empty, or for any other element, returns the element's kind. */
export function elementName(el: LetterheadElement): string {
  return (el.kind === 'text' && el.text.split('\n')[0]?.trim()) || KIND[el.kind];
}
