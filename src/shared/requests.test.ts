/*
 * Guards the table of requests against slips in editing: the first test compares each area's size
 * and channel prefixes with what is expected, and the second looks for duplicates across the whole
 * table.
 */
import { expect, it } from 'vitest';
import { AREAS, REQUESTS } from './requests/index.ts';

/** How many requests each area has; a request dropped or named twice by mistake changes a number. */
const COUNTS = {
  access: 10,
  admin: 18,
  catalog: 19,
  company: 8,
  computers: 7,
  files: 2,
  finance: 46,
  flags: 4,
  invoicing: 37,
  laboratory: 52,
  overview: 2,
  patients: 3,
  sync: 9,
};

const requests = Object.values(REQUESTS);
const countOf = (names: string[]) => new Set(names).size;

it('each area offers all of its requests, under its own name', () => {
  expect(Object.fromEntries(Object.entries(AREAS).map(([area, rows]) => [area, Object.keys(rows).length]))).toEqual(COUNTS);
  const strays = Object.entries(AREAS).flatMap(([area, rows]) =>
    Object.values(rows).filter(({ channel }) => !channel.startsWith(`${area}:`)),
  );
  expect(strays).toEqual([]);
});

it('no two requests share a key, a channel or a function', () => {
  // A set drops duplicates, so a shared channel or name lowers its number below 217, the sum of
  // `COUNTS`.
  expect([requests.length, countOf(requests.map(({ channel }) => channel)), countOf(requests.map(({ name }) => name))]).toEqual([
    217, 217, 217,
  ]);
});
