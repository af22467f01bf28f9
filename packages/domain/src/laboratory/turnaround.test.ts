/*
 * Tests the turnaround status of a test, the lab status of an invoice and the order of the
 * worklist, each with small fixed values. The times come from `minute` or are written out, so the
 * real clock plays no part. Some are written with the offset +05:30 to show that moments are
 * compared and not their texts.
 */
import { describe, expect, it } from 'vitest';
import { type InvoiceProgress, patientInvoiceStatus } from './invoice-status.ts';
import { minute } from './test-log.fixture.ts';
import { sloStatus } from './turnaround.ts';
import { type WorklistKey, worklistCompare } from './worklist-order.ts';

describe('the turnaround clock', () => {
  // With 80 percent of 60 minutes, a test is at risk from minute 48 on: 48 * 100 equals 60 * 80.
  // Exactly 60 minutes isn't late yet, because only more than the target counts as breached. A
  // target of 0 is at risk at once.
  it.each([
    [60, 47.9, 'on-track'],
    [60, 48, 'slo-at-risk'],
    [60, 60, 'slo-at-risk'],
    [60, 60.01, 'breached'],
    [0, 0, 'slo-at-risk'],
    [0, 0.001, 'breached'],
  ])('with a target of %d minutes, after %d minutes the status is %s', (targetMinutes, elapsed, status) => {
    // 15:30+05:30 is the same moment as `minute(0)`, from which `now` is counted below.
    const clock = { startedAt: '2025-03-10T15:30:00+05:30', stoppedAt: null, targetMinutes, sloAtRiskPercent: 80 };
    const now = new Date(Date.parse(minute(0)) + elapsed * 60_000);
    expect(sloStatus({ ...clock, now })).toEqual({ status, minutesLeft: expect.closeTo(targetMinutes - elapsed, 6) });
    // After the release the status stays the same, however late it is read.
    const released = { ...clock, stoppedAt: now.toISOString(), now: minute(10_000) };
    // `now` is 10,000 minutes after the start, so this fails for the rows that aren't breached if
    // the stop time is ignored.
    expect(sloStatus(released).status).toBe(status);
  });

  it.each([
    [null, 60],
    [minute(0), null],
  ])('does not run with the start %s and the target %s', (startedAt, targetMinutes) => {
    expect(sloStatus({ startedAt, stoppedAt: null, targetMinutes, sloAtRiskPercent: 80, now: minute(5) })).toEqual({
      status: 'none',
      minutesLeft: null,
    });
  });
});

describe('the lab status of an invoice', () => {
  // The first rows set several facts at once to show which one wins: a cancellation over a
  // handover, and a complete handover over a partial one. A test that wasn't done doesn't keep an
  // invoice from being ready.
  it.each<[string, Partial<InvoiceProgress>]>([
    ['cancelled', { cancelled: true, handedOverComplete: true, handedOverAny: true }],
    ['handed-over', { handedOverComplete: true, handedOverAny: true }],
    ['partly-handed-over', { handedOverAny: true, stages: ['released'] }],
    ['ready', { stages: ['released', 'not-done'] }],
    ['ready', { stages: ['not-done'] }],
    ['partly-ready', { stages: ['released', 'waiting'] }],
    ['in-the-lab', { stages: ['waiting', 'collected'] }],
    ['awaiting-collection', { stages: ['waiting', 'not-done'] }],
    ['awaiting-collection', { stages: [] }],
  ])('is %s with %j', (status, progress) => {
    const nothing = { cancelled: false, handedOverComplete: false, handedOverAny: false, stages: [] };
    expect(patientInvoiceStatus({ ...nothing, ...progress })).toBe(status);
  });
});

it('orders the worklist by priority, then time left, then the age of the sample', () => {
  const routine = { priority: 'routine', minutesLeft: null, collectedAt: minute(0) } as const;
  // Priority outweighs lateness, so the urgent test without a target precedes the routine one that
  // is 5 minutes late. The sample of 15:29+05:30 was taken at 09:59 UTC, a minute before the last
  // one.
  const inOrder: WorklistKey[] = [
    { ...routine, priority: 'stat', minutesLeft: 500 },
    { ...routine, priority: 'urgent' },
    { ...routine, minutesLeft: -5 },
    { ...routine, minutesLeft: 10 },
    { ...routine, collectedAt: '2025-03-10T15:29:00+05:30' },
    { ...routine, collectedAt: '2025-03-10T10:00:00Z' },
  ];
  expect(inOrder.toReversed().sort(worklistCompare)).toEqual(inOrder);
});
