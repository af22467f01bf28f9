/*
 * Checks how the rows already shown in a list are merged with new data, with each list written as
 * a short string. `rows` parses such a string into items, the tested function merges two of these
 * lists, and `words` turns the result back into a string to compare.
 */
import { expect, test } from 'vitest';
import type { MailboxItem } from './arrange.ts';
import { adoptNewOrderExcept, keepRowsAndOrder } from './places.ts';

/** Creates rows from their ids. In "a b Due:c", row c belongs to the group with the heading "Due". */
const rows = (text: string): MailboxItem[] =>
  text
    .split(' ')
    .filter(Boolean)
    .map(word => {
      // Reversing puts the id first: "Due:c" gives id "c" and heading "Due", while a plain "c"
      // leaves the heading undefined.
      const [id = '', heading] = word.split(':').reverse();
      return { id, heading, label: id, title: id };
    });
/**
 * Compares only ids and headings, so these tests don't notice whether a row's label or title is
 * updated.
 */
const words = (items: readonly MailboxItem[]) => items.map(({ id, heading }) => (heading ? `${heading}:${id}` : id)).join(' ');

test.each([
  ['finished rows stay', 'a b c d', 'a d', 'a b c d'],
  ['the last rows stay after they are finished', 'a b', '', 'a b'],
  ['a new order moves no row', 'a b c', 'c a b', 'a b c'],
  ['a new row is added below the row that it follows in the new order', 'a b c', 'new a c newer', 'new a b c newer'],
  ['several new rows keep their order', 'a b', 'a x y b', 'a x y b'],
  ['a row that now belongs to another group stays in its old group', 'To:a To:b In:c', 'To:a In:b In:c', 'To:a To:b In:c'],
  [
    'a new row at the start of a group is added above the group’s old rows',
    'No:draft To:a In:b',
    'To:new To:a In:b',
    'No:draft To:new To:a In:b',
  ],
  ['a new group is added below the rows above it', 'No:draft In:b', 'To:new In:b', 'No:draft To:new In:b'],
  [
    'after a row changes its group, new rows are still added to their own group',
    'To:a To:b Go:g In:c',
    'To:a Go:g In:b In:new In:c',
    'To:a To:b Go:g In:new In:c',
  ],
])('while the user works, %s', (_, stood, items, shown) => {
  // With "a b c" and "new a c newer", `new` has no old row above it and comes first, while `newer`
  // goes below c.
  expect(words(keepRowsAndOrder(rows(stood), rows(items)))).toBe(shown);
});

test.each([
  ['finished rows disappear', 'a b c d', 'd a', '', 'd a'],
  ['a row that stays remains above the same row', 'a b c d', 'd c a', 'b', 'd b c a'],
  ['the last row stays at the end', 'a b c', 'a', 'c', 'a c'],
  ['two rows that stay keep their order', 'a b c d', 'd', 'b c', 'b c d'],
  ['a row that stays remains in its group', 'To:a To:b', 'In:a To:b', 'a', 'To:a To:b'],
])('after a pause, %s', (_, stood, items, staying, shown) => {
  // `staying` is a string, so `includes` looks for a substring. This works because the ids here
  // are single letters.
  expect(words(adoptNewOrderExcept(rows(stood), rows(items), id => staying.includes(id)))).toBe(shown);
});
