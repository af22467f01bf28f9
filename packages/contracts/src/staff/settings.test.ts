import { expect, test } from 'vitest';
import { settingsRequestSchema, settingsResponseSchema, timeZoneSchema } from './index.ts';

const request = { offlineDays: 7, lockMinutes: 5 };

test.each([
  [{ offlineDays: 1, lockMinutes: 60, sloAtRiskPercent: 50, keepMonths: 120 }, true],
  [{ keepMonths: null }, true],
  [{ offlineDays: 0 }, false],
  [{ offlineDays: 31 }, false],
  [{ lockMinutes: 61 }, false],
  [{ sloAtRiskPercent: 49 }, false],
  [{ keepMonths: 0 }, false],
  [{ keepMonths: 121 }, false],
  [{ keepMonths: 1.5 }, false],
])('settings with %j are saved: %s', (settings, saved) => {
  expect(settingsRequestSchema.safeParse({ ...request, ...settings }).success).toBe(saved);
});

test('without these fields from an older server, closed work is kept for 6 months and the checklist is empty', () => {
  const answer = {
    ...request,
    labDetails: null,
    letterheadOptions: null,
    logo: null,
    timeZone: 'Asia/Kolkata',
    sloAtRiskPercent: 80,
  };
  expect(settingsResponseSchema.parse(answer)).toMatchObject({ keepMonths: 6, readiness: { done: [], dismissed: false } });
  expect(settingsResponseSchema.parse({ ...answer, keepMonths: null }).keepMonths).toBeNull();
  expect(settingsResponseSchema.safeParse({ ...answer, timeZone: undefined }).success).toBe(false);
});

test.each([
  ['Asia/Kolkata', true],
  ['Asia/Calcutta', true],
  ['America/Argentina/Buenos_Aires', true],
  ['UTC', true],
  ['ASIA/KOLKATA', false],
  ['asia/kolkata', false],
  ['Kolkata', false],
  ['Asia/Atlantis', false],
  ['+05:30', false],
  ['', false],
])('%j is a valid time zone: %s', (name, known) => {
  const read = timeZoneSchema.safeParse(name);
  expect(read.error?.issues[0]?.message).toBe(known ? undefined : 'Not a time zone name');
});
