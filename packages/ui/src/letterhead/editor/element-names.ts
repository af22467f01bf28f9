/*
 * Labels an element for people: a text by its trimmed first line, or its kind if blank.
 */
import type { LetterheadElement } from '@orvane/contracts';

export const KIND: Readonly<Record<LetterheadElement['kind'], string>> = {
  text: 'Text',
  picture: 'Picture',
  box: 'Box',
  line: 'Line',
};

export function elementName(el: LetterheadElement): string {
  return (el.kind === 'text' && el.text.split('\n')[0]?.trim()) || KIND[el.kind];
}
