import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import * as fc from 'fast-check';
import { expect, test } from 'vitest';
import { LongListParser } from './long-list.ts';

function read(text: string, cuts: number[] = []) {
  const parser = new LongListParser('entries', item => item);
  const ends = [...cuts.map(cut => Math.min(cut, text.length)), text.length].sort((a, b) => a - b);
  ends.forEach((end, at) => {
    parser.push(text.slice(ends[at - 1] ?? 0, end));
  });
  return { rest: parser.end(), items: [...parser.items] };
}

test('reads what JSON.parse reads, wherever the text was cut', () => {
  const record = fc.record({ before: fc.jsonValue(), entries: fc.array(fc.jsonValue()), after: fc.jsonValue() });
  const property = fc.property(record, fc.array(fc.nat(300)), fc.constantFrom(undefined, 2), (value, cuts, indent) => {
    const { entries, ...others } = JSON.parse(JSON.stringify(value));
    expect(read(JSON.stringify(value, null, indent), cuts)).toEqual({ rest: { ...others, entries: [] }, items: entries });
  });
  fc.assert(property, { numRuns: 1000 });
});

test('other lists cost no more than their text', { timeout: 10_000 }, () => {
  const text = `{${'"a":[],'.repeat(150_000)}"entries":[1]}`;
  expect(read(text)).toEqual({ rest: { a: [], entries: [] }, items: [1] });
});

test.each([
  ['an item', '{"entries":[[', ']]}'],
  ['what stands beside the list', '{"entries":[],"a":[', ']}'],
])('%s of millions of empty records ends as it arrives', (_, start, end) => {
  const parser = new LongListParser('entries', item => item);
  const records = '{},'.repeat(100_000);
  parser.push(start);
  for (let piece = 0; piece < 26; piece++) parser.push(records);
  expect(() => parser.push(records)).toThrow(/too long/);
  expect(() => read(`${start}{}${end}`)).not.toThrow();
});

test.each(['{}', '0'])('items that hold millions of %s together end as they arrive', value => {
  const parser = new LongListParser('entries', () => null);
  const item = `[${`${value},`.repeat(999_000)}0],`;
  parser.push('{"entries":[');
  for (let items = 0; items < (value === '0' ? 20 : 10); items++) parser.push(item);
  expect(() => parser.push(item)).toThrow(/too many/);
});

test('a list takes no more memory than its text, whatever its items hold', { timeout: 20_000 }, async () => {
  const reading = `import(${JSON.stringify(new URL('./long-list.ts', import.meta.url))}).then(({ LongListParser }) => {
    const parser = new LongListParser('entries', item => item);
    parser.push('{"entries":[');
    for (let items = 0; items < 50; items++) parser.push('[' + '{"1000":0},'.repeat(100_000) + '0],');
  })`;
  const thread = new Worker(reading, { eval: true, resourceLimits: { maxOldGenerationSizeMb: 200 } });
  expect(await once(thread, 'exit')).toEqual([0]);
});

test.each(['{"entries":[1,2', '{"entries":[1,]}', '{"entries":[,1]}', '{"entries":[1}}', '{"entries":[1 2]}', ''])(
  'refuses %s',
  text => {
    expect(() => read(text)).toThrow(SyntaxError);
  },
);
