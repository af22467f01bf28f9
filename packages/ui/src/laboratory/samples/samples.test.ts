import { expect, test } from 'vitest';
import { fromLocalInput, toLocalInput } from './collection-time.ts';
import { capColour } from './tube-cap.tsx';

test.each([
  ['EDTA whole blood', '#8a6fd1'],
  ['Serum, then EDTA', '#8a6fd1'],
  ['Citrated plasma', '#7fb2e5'],
  ['Clotted blood', '#d4a72c'],
  ['Faeces', '#8a6a4a'],
  ['Blood', null],
  ['Sample type not set', null],
])('the tube for "%s" has the cap colour %s', (sampleType, colour) => {
  expect(capColour(sampleType)).toBe(colour);
});

test.each([
  ['Asia/Kolkata', '2026-03-05T07:45', '2026-03-05T02:15:00.000Z'],
  ['Asia/Kolkata', '2026-03-05T00:10', '2026-03-04T18:40:00.000Z'],
  // The clocks skip these two, and show the next two twice.
  ['America/New_York', '2026-03-08T02:30', '2026-03-08T06:30:00.000Z', '2026-03-08T01:30'],
  ['Europe/London', '2026-03-29T01:30', '2026-03-29T01:30:00.000Z', '2026-03-29T02:30'],
  ['America/New_York', '2026-11-01T01:30', '2026-11-01T05:30:00.000Z'],
  ['Europe/London', '2026-10-25T01:30', '2026-10-25T01:30:00.000Z'],
])('in %s the field’s %s is %s', (timeZone, text, instant, shown = text) => {
  const read = fromLocalInput(text, timeZone);
  expect(read?.toISOString()).toBe(instant);
  expect(toLocalInput(new Date(Date.parse(instant) + 59_999), timeZone)).toBe(shown);
});

test.each(['', '2026-03-05T07:45:00', '26-03-05T07:45'])('"%s" is no date and time', text => {
  expect(fromLocalInput(text, 'Asia/Kolkata')).toBeNull();
});
