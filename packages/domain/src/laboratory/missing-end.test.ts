import { expect, it } from 'vitest';
import { cutLongText, END_MISSING, isEndMissing } from './missing-end.ts';

const x = (length: number) => 'x'.repeat(length);

it.each([
  ['letters', x(501), x(485)],
  ['a surrogate pair at the cut', `${x(484)}😀${x(100)}`, x(484)],
  ['an accent at the cut', `${x(484)}e\u0301${x(100)}`, x(484)],
  ['a character of several emojis at the cut', `${x(480)}👩‍🔬${x(100)}`, `${x(480)}👩‍🔬`],
  ['a text that was cut before and then continued', `${x(485)}${END_MISSING} More.`, x(485)],
])('cuts a text with %s', (_, text, beginning) => {
  const cut = cutLongText(text);
  expect(cut).toBe(`${beginning}… [end missing]`);
  expect(cut.length).toBeLessThanOrEqual(500);
});

it('recognises a mark that has lost up to three characters, wherever they were', () => {
  const marks = [...END_MISSING].flatMap((_, from) =>
    [0, 1, 2, 3].map(n => END_MISSING.slice(0, from) + END_MISSING.slice(from + n)),
  );
  const unnoticed = marks.filter(mark => !isEndMissing(`No atypia is see${mark} More text.`));
  expect(unnoticed).toEqual([]);
});

it.each([
  ['No atypia is seen… [end', true],
  ['No atypia is seen… [', true],
  ['… [end miss The last section shows a carcinoma.', true],
  ['A piece of 3 cm [grey-white… [end missing]', true],
  ['Tissue with the distal end missing.', false],
  ['A piece of 3 cm [distal end missing], grey-white.', false],
  ['Cores 1 to 3 … [see remark], no atypia.', false],
  ['Two blocks [one slide missing] were seen…', false],
  ['', false],
])('reads %j as a text without its end: %s', (text, isMissing) => {
  expect(isEndMissing(text)).toBe(isMissing);
});
