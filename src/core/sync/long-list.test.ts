/*
 * Feeds JSON text to `LongListParser` and `LongList`, compares the result with `JSON.parse`, and
 * then drives both to their limits. The helper `read` pushes a text in pieces and collects the
 * items and the rest. Other tests push or add items directly, to go beyond what one text should
 * hold. The sizes sit just around the constants in `long-list.ts` and must change with them.
 */
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import * as fc from 'fast-check';
import { expect, test } from 'vitest';
import { LongList, LongListParser } from './long-list.ts';

/**
 * Cuts beyond the text move to its end, and equal cuts push an empty piece. For 8 characters, the
 * cuts 5 and 20 give 0–5, 5–8 and an empty piece.
 */
function read(text: string, cuts: number[] = []) {
  const parser = new LongListParser('entries', item => item);
  const ends = [...cuts.map(cut => Math.min(cut, text.length)), text.length].sort((a, b) => a - b);
  ends.forEach((end, at) => {
    parser.push(text.slice(ends[at - 1] ?? 0, end));
  });
  return { rest: parser.end(), items: [...parser.items] };
}

test('gives the same result as JSON.parse, however the text was split', () => {
  const record = fc.record({ before: fc.jsonValue(), entries: fc.array(fc.jsonValue()), after: fc.jsonValue() });
  const property = fc.property(record, fc.array(fc.nat(300)), fc.constantFrom(undefined, 2), (value, cuts, indent) => {
    const { entries, ...others } = JSON.parse(JSON.stringify(value));
    expect(read(JSON.stringify(value, null, indent), cuts)).toEqual({ rest: { ...others, entries: [] }, items: entries });
  });
  fc.assert(property, { numRuns: 1000 });
});

test('other arrays take no more memory than their text', { timeout: 10_000 }, () => {
  // Each empty array makes the parser look for the list's name, so searching all earlier text each
  // time would run into the time-out. The brackets and commas count as about 300,000 values, which
  // is below the limit.
  const text = `{${'"a":[],'.repeat(150_000)}"entries":[1]}`;
  expect(read(text)).toEqual({ rest: { a: [], entries: [] }, items: [1] });
});

test.each([
  ['an item', '{"entries":[[', ']]}'],
  ['the text around the list', '{"entries":[],"a":[', ']}'],
])('%s is refused while it arrives, beyond a million values or eight million characters', (_, start, end) => {
  const isRead = (text: string, count: number) => read(`${start}${text.repeat(count)}0${end}`);
  expect(() => isRead('0,', 999_000)).not.toThrow();
  expect(() => isRead('0,', 1_001_000)).toThrow(/too many/);
  // With its quotes and comma, each string takes 1,000 characters, so 7,990 of them stay below
  // 8,000,000 and 8,010 don't.
  expect(() => isRead(`"${'a'.repeat(997)}",`, 7_990)).not.toThrow();
  expect(() => isRead(`"${'a'.repeat(997)}",`, 8_010)).toThrow(/too long/);
});

test('all items together may have any number of values', () => {
  const parser = new LongListParser('entries', () => null);
  parser.push('{"entries":[');
  // The count of values starts again after each item. Otherwise the second item would already
  // exceed a million.
  for (let items = 0; items < 21; items++) parser.push(`[${'0,'.repeat(999_000)}0],`);
  expect(parser.items).toHaveLength(21);
});

test('a list is refused once its compressed text no longer fits into its memory', () => {
  const list = new LongList(item => item, 2_000_000);
  const same = JSON.stringify('a'.repeat(1_000_000));
  for (let items = 0; items < 20; items++) list.add(same);
  // Random base64 text still takes about 750,000 bytes when compressed, so the third such item
  // exceeds 2,000,000.
  const different = () => JSON.stringify(randomBytes(750_000).toString('base64'));
  list.add(different());
  expect([...list]).toHaveLength(21);
  expect(() => [different(), different()].forEach(text => void list.add(text))).toThrow(/too long/);
});

test('a list takes no more memory than its text, whatever its items contain', { timeout: 20_000 }, async () => {
  const reading = `import(${JSON.stringify(new URL('./long-list.ts', import.meta.url))}).then(({ LongListParser }) => {
    const parser = new LongListParser('entries', item => item);
    parser.push('{"entries":[');
    for (let items = 0; items < 50; items++) parser.push('[' + '{"1000":0},'.repeat(100_000) + '0],');
  })`;
  // A thread that runs out of heap emits `error`, which makes `once` reject.
  const thread = new Worker(reading, { eval: true, resourceLimits: { maxOldGenerationSizeMb: 200 } });
  expect(await once(thread, 'exit')).toEqual([0]);
});

// An empty item already fails in `add`, while a text that breaks off inside the list fails in
// `end`.
test.each(['{"entries":[1,2', '{"entries":[1,]}', '{"entries":[,1]}', '{"entries":[1}}', '{"entries":[1 2]}', ''])(
  'refuses %s',
  text => {
    expect(() => read(text)).toThrow(SyntaxError);
  },
);
