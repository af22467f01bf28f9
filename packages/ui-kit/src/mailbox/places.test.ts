import { expect, test } from 'vitest';
import type { MailboxItem } from './arrange.ts';
import { adoptNewOrderExcept, keepRowOrder } from './places.ts';

/** As in "a b Due:c": a row's heading stands before it. */
const rows = (text: string): MailboxItem[] =>
  text
    .split(' ')
    .filter(Boolean)
    .map(word => {
      const [id = '', heading] = word.split(':').reverse();
      return { id, heading, label: id, title: id };
    });
const words = (items: readonly MailboxItem[]) => items.map(({ id, heading }) => (heading ? `${heading}:${id}` : id)).join(' ');

test.each([
  ['gone ones stay', 'a b c d', 'a d', 'a b c d'],
  ['also the last ones', 'a b', '', 'a b'],
  ['none moves by another order', 'a b c', 'c a b', 'a b c'],
  ['a new one follows the row that it follows there', 'a b c', 'new a c newer', 'new a b c newer'],
  ['several new ones keep their order', 'a b', 'a x y b', 'a x y b'],
  ['one whose work moved on stays in its group', 'To:a To:b In:c', 'To:a In:b In:c', 'To:a To:b In:c'],
  ['one that begins a group stands above its next row', 'No:draft To:a In:b', 'To:new To:a In:b', 'No:draft To:new To:a In:b'],
  ['a new group moves nothing above it', 'No:draft In:b', 'To:new In:b', 'No:draft To:new In:b'],
  ['and takes no new one out of theirs', 'To:a To:b Go:g In:c', 'To:a Go:g In:b In:new In:c', 'To:a To:b Go:g In:new In:c'],
])('while people work, %s', (_, stood, items, shown) => {
  expect(words(keepRowOrder(rows(stood), rows(items)))).toBe(shown);
});

test.each([
  ['the others close up', 'a b c d', 'd a', '', 'd a'],
  ['one that stays stands above what it stood above', 'a b c d', 'd c a', 'b', 'd b c a'],
  ['or at the end', 'a b c', 'a', 'c', 'a c'],
  ['two keep their order', 'a b c d', 'd', 'b c', 'b c d'],
  ['and their groups', 'To:a To:b', 'In:a To:b', 'a', 'To:a To:b'],
])('once the hands rest, %s', (_, stood, items, staying, shown) => {
  expect(words(adoptNewOrderExcept(rows(stood), rows(items), id => staying.includes(id)))).toBe(shown);
});
