/*
 * Feeds text to the parser in chunks and compares the events that come out. Tables pin down what
 * single lines mean and where the two limits strike. A generated test then cuts streams at random
 * places and mixes line breaks, because the parser carries state from one chunk to the next.
 */
import * as fc from 'fast-check';
import { expect, test } from 'vitest';
import { type ServerSentEvent, SseParser } from './sse-parser.ts';

function eventsOf(...chunks: string[]): ServerSentEvent[] {
  const events: ServerSentEvent[] = [];
  const parser = new SseParser(event => events.push(event));
  for (const chunk of chunks) parser.push(chunk);
  return events;
}

test.each([
  ['named, without data', 'event: resync\n\n', [{ event: 'resync', data: '' }]],
  ['several data lines', 'data: one\ndata: two\n\n', [{ event: 'message', data: 'one\ntwo' }]],
  ['an empty data line', 'data\n\n', [{ event: 'message', data: '' }]],
  ['one space after the colon is ignored', 'data:one\n\ndata: one\n\ndata:  one\n\n', ['one', 'one', ' one'].map(message)],
  ['comments and unknown fields are ignored', ':\n\nid: 4\nretry: 10\n\n', []],
  ['a value with a colon', 'data: a:b\n\n', [message('a:b')]],
  ['cut off before its blank line', 'data: one\n', []],
])('reads an event: %s', (_, text, events) => {
  expect(eventsOf(text)).toEqual(events);
});

function message(data: string): ServerSentEvent {
  return { event: 'message', data };
}

test.each([
  ['line', 'x'.repeat(1000)],
  ['event', 'data: x\n'],
])('stops reading a %s that never ends', (_, text) => {
  const parser = new SseParser(() => {});
  expect(() => {
    // Without a line break, the buffer passes 65,536 characters with the 66th piece. Data lines
    // without a blank line fail at the 1001st. So 2000 pieces reach either limit.
    for (let pieces = 0; pieces < 2000; pieces++) parser.push(text);
  }).toThrow('too long');
});

test('reads the same events however the text is split, and with any of the three line breaks', () => {
  const lines = fc.array(fc.constantFrom('data: one', 'data:', 'event: heartbeat', 'event', ': comment', '', '', 'id: 1'));
  const breaks = fc.array(fc.constantFrom('\n', '\r', '\r\n'), { minLength: 1 });
  const cuts = fc.array(fc.nat(120));
  const property = fc.property(lines, breaks, cuts, (lines, breaks, cuts) => {
    const breakAfter = (at: number) => breaks[at % breaks.length] ?? '\n';
    const text = lines.map((line, at) => line + breakAfter(at)).join('');
    // Equal ends give empty chunks, which must not change the parser's state. With 10 characters
    // and cuts at 4, 4 and 50, the ends are 4, 4, 10 and 10.
    const ends = [...cuts.map(cut => Math.min(cut, text.length)), text.length].sort((a, b) => a - b);
    const chunks = ends.map((end, at) => text.slice(ends[at - 1] ?? 0, end));
    expect(eventsOf(...chunks)).toEqual(eventsOf(text));
    expect(eventsOf(text)).toEqual(eventsOf(text.replace(/\r\n|\r/g, '\n')));
  });
  fc.assert(property, { numRuns: 2000 });
});
