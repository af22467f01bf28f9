import type { LetterheadElement } from '@orvane/contracts';

export const KIND: Readonly<Record<LetterheadElement['kind'], string>> = {
  text: 'Text',
  picture: 'Picture',
  box: 'Box',
  line: 'Line',
};

/** Returns the first line of a text element, or the kind of any other element. */
export function elementName(el: LetterheadElement): string {
  return (el.kind === 'text' && el.text.split('\n')[0]?.trim()) || KIND[el.kind];
}
