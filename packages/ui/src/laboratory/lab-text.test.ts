/*
 * Pins the wording of delays and turnaround clocks, and the conditions under which a reference
 * text is cut to one sex's range.
 */
import { expect, test } from 'vitest';
import { lateShort, lateText, referenceFor, sloText } from './lab-text.ts';

// Rounding comes before the unit is chosen, so 1439.6 becomes 1440 minutes, a full day. The short
// form drops the remainder: 119 gives "1h".
test.each([
  [0.3, '1 min late', '1m late'],
  [119, '1 h 59 min late', '1h late'],
  [120, '2 h 0 min late', '2h late'],
  [1439.6, '1 day late', '1d late'],
  [2880, '2 days late', '2d late'],
])('%d minutes late read "%s", in short "%s"', (minutes, text, short) => {
  expect([lateText(minutes), lateShort(minutes)]).toEqual([text, short]);
});

test('a turnaround clock shows its status and the minutes left or late', () => {
  expect(sloText({ status: 'on-track', minutesLeft: 0.4 })).toBe('On track, 1 min left');
  expect(sloText({ status: 'breached', minutesLeft: -95 })).toBe('Late by 1 h 35 min');
  expect(sloText({ status: 'none', minutesLeft: null })).toBe('');
});

const BOTH = 'Male 0.7 - 1.3; Female 0.6 - 1.1';

// Null means the text stays whole. Decimal commas split '0,7' into parts that name no sex, and one
// such part prevents the cut.
test.each([
  [BOTH, 'male', 'Male 0.7 - 1.3'],
  [BOTH, 'female', 'Female 0.6 - 1.1'],
  ['Men: 1\nWomen: 2\nwomen, pregnant: 3', 'female', null],
  [BOTH, 'other', null],
  [`${BOTH}, Child 0.3 - 0.7`, 'female', null],
  ['Male 0,7 - 1,3, Female 0,6 - 1,1', 'female', null],
  ['Male 0.7 - 1.3, Men over 60 0.5 - 1.1', 'female', null],
  ['Males 1, Females 2', 'male', null],
  ['Male 0.7 - 1.3', 'male', null],
] as const)('"%s" is cut for a patient who is %s to %s', (text, sex, cut) => {
  expect(referenceFor(text, sex)).toBe(cut ?? text);
});
