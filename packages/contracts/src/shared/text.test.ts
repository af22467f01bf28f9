import { describe, expect, test } from 'vitest';
import { displayNameSchema, idList, letterText, MAX_LISTED_IDS, usernameSchema } from './index.ts';

const LONE_SURROGATE = 'Asha \ud83d';
const PAIR = '😀';

describe('display names', () => {
  test.each([
    ['  Asha Rao ', 'Asha Rao'],
    [` ${'a'.repeat(100)} `, 'a'.repeat(100)],
    [PAIR.repeat(50), PAIR.repeat(50)],
    ['ക്\u200dഷ', 'ക്\u200dഷ'],
  ])('%j reads as %j', (typed, name) => {
    expect(displayNameSchema.parse(typed)).toBe(name);
  });

  test.each(['   ', '\u200b ', 'a'.repeat(101), `${PAIR.repeat(50)}a`, 'Asha\tRao', 'Asha\u0085Rao', LONE_SURROGATE])(
    '%j is refused',
    typed => {
      expect(displayNameSchema.safeParse(typed).success).toBe(false);
    },
  );
});

test.each([
  { text: ' kept as typed ', single: true, several: true },
  { text: 'one\ntwo\tthree', single: false, several: true },
  { text: 'one\r\ntwo', single: false, several: false },
  { text: 'nul\0', single: false, several: false },
  { text: LONE_SURROGATE, single: false, several: false },
  { text: 'a'.repeat(21), single: false, several: false },
])('the text $text is accepted as one line: $single, as several lines: $several', ({ text, single, several }) => {
  expect(letterText(20).safeParse(text).success).toBe(single);
  expect(letterText(20, true).safeParse(text).success).toBe(several);
});

test('a user name is changed to lower case before it is checked', () => {
  expect(usernameSchema.parse('Asha.Rao+1@Lab')).toBe('asha.rao+1@lab');
  for (const typed of ['.asha', '-asha', 'asha rao', '', 'a'.repeat(255)])
    expect(usernameSchema.safeParse(typed).success).toBe(false);
});

test('a list of ids is sorted without duplicates, and its length is checked before that', () => {
  const id = '00000000-0000-0000-0000-00000000000a';
  const earlier = '00000000-0000-0000-0000-000000000009';
  expect(idList.parse([id.toUpperCase(), id, earlier])).toEqual([earlier, id]);
  expect(idList.safeParse(Array(MAX_LISTED_IDS).fill(id)).success).toBe(true);
  expect(idList.safeParse(Array(MAX_LISTED_IDS + 1).fill(id)).success).toBe(false);
});
