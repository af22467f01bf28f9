import { expect, test } from 'vitest';
import { collect, log, notDone, release, type Step, save, submit } from '../laboratory/test-log.fixture.ts';
import { groupKept, holdingCutoff, labTestOpen } from './closed-work.ts';

const now = '2025-09-15T10:00:00.000Z';

test.each([
  ['six months', now, 6, null, '2025-03-15T10:00:00.000Z'],
  ['an older drawer count', now, 6, '2025-01-20T08:00:00.000Z', '2025-01-20T08:00:00.000Z'],
  ['a newer drawer count', now, 6, '2025-05-01T00:00:00.000Z', '2025-03-15T10:00:00.000Z'],
  [
    'a drawer count whose text sorts later though its time is earlier',
    now,
    6,
    '2025-03-15T15:00:00.000+05:30',
    '2025-03-15T09:30:00.000Z',
  ],
  ['a day that the earlier month lacks', '2025-03-31T00:00:00.000Z', 1, null, '2025-03-03T00:00:00.000Z'],
  ['the same in a leap year', '2024-03-31T00:00:00.000Z', 1, null, '2024-03-02T00:00:00.000Z'],
  ['more than a year', '2025-01-10T00:00:00.000Z', 14, null, '2023-11-10T00:00:00.000Z'],
  ['the setting to keep everything', now, null, null, null],
  ['a drawer that was never counted', now, 6, 'never', null],
])('the cutoff is right with %s', (_, at, keepMonths, counted, cutoff) => {
  expect(holdingCutoff(at, keepMonths, counted)).toBe(cutoff);
});

test('closed work is kept from the cutoff on, and open work however old it is', () => {
  const cutoff = '2025-03-15T10:00:00.000Z';
  const closed = {
    latestAt: '2025-03-15T09:59:59.999Z',
    balanceDuePaise: 0,
    refundDuePaise: 0,
    openTest: false,
    openFlag: false,
  };
  expect(groupKept(closed, cutoff)).toBe(false);
  expect(groupKept({ ...closed, latestAt: '2025-03-15T15:30:00.000+05:30' }, cutoff)).toBe(true);
  expect(groupKept(closed, null)).toBe(true);
  for (const open of [{ balanceDuePaise: 1 }, { refundDuePaise: 1 }, { openTest: true }, { openFlag: true }]) {
    expect(groupKept({ ...closed, ...open }, cutoff)).toBe(true);
  }
});

test.each<[string, Step[], boolean]>([
  ['not collected', [], true],
  ['submitted', [collect, save('12'), submit], true],
  ['released', [collect, release('auto', '12')], false],
  ['not done', [notDone], false],
])('whether work on a test is open: %s', (_, steps, open) => {
  const events = log(...steps).map(event => ({ ...event, after: null }));
  expect(labTestOpen({ split: false, events })).toBe(open);
  expect(labTestOpen({ split: true, chains: [events, events] })).toBe(true);
});
