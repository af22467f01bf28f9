/*
 * Replays short event logs through `testState` and compares the calculated state with the expected
 * one. The logs are built with `log`, so a step without an id or time of its own gets them from
 * its position: the third step is r3, two minutes after 10:00 UTC. The first two groups also run
 * `checkLabEvent` on the state before an event, to show which steps are allowed and which error
 * code a refused one throws. The later groups call `testState` alone, so nothing there checks
 * whether a step is allowed.
 */
import type { ApprovalMode } from '@orvane/contracts';
import * as fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { checkLabEvent } from './lab-event-check.ts';
import {
  breach,
  claim,
  collect,
  log,
  minute,
  move,
  notDone,
  reject,
  release,
  reopen,
  revise,
  type Step,
  save,
  sendBack,
  submit,
  undo,
} from './test-log.fixture.ts';
import { type LabTestStage, testState } from './test-state.ts';

describe('a test goes from stage to stage', () => {
  // Saving after submitting leaves the stage at `submitted`, because only a send-back, a rejection
  // or a reopening clears that flag. In the last row the reopening clears it, but the saved values
  // stay, so the test is `in-progress` again.
  it.each<[ApprovalMode, LabTestStage, Step[]]>([
    ['manual', 'waiting', []],
    ['manual', 'collected', [collect]],
    ['manual', 'waiting', [collect, undo]],
    ['manual', 'waiting', [collect, save('12'), submit, reject]],
    ['manual', 'collected', [collect, save('12'), submit, reject, collect]],
    ['manual', 'in-progress', [collect, save('12')]],
    ['manual', 'submitted', [collect, submit, save('12')]],
    ['manual', 'in-progress', [collect, save('12'), submit, sendBack]],
    ['manual', 'collected', [collect, submit, sendBack]],
    ['manual', 'released', [collect, save('12'), submit, release('approved', '12'), revise('13'), breach, move]],
    ['automatic', 'released', [collect, release('auto', '12')]],
    ['manual', 'not-done', [notDone, move]],
    ['manual', 'in-progress', [collect, save('12'), notDone, reopen]],
    ['manual', 'in-progress', [collect, save('12'), submit, notDone, reopen]],
  ])('with %s approval a test reaches the stage %s', (mode, stage, steps) => {
    const events = log(...steps);
    // Each step must also be allowed at the moment when it is recorded.
    events.forEach((event, index) => {
      // The slice ends just before the event, so the first step is checked against an empty log. A
      // refused step throws here and fails the row, even if the final stage would be right.
      checkLabEvent(testState(events.slice(0, index)), event, mode);
    });
    expect(testState(events).stage).toBe(stage);
  });
});

describe('a step out of turn is refused', () => {
  // Spread after a step, this replaces its reason with spaces. The rows that use it show that
  // spaces alone don't count as a reason.
  const blank = { reason: '   ' };
  // Each row has the expected code, the steps recorded before, the step to try and the approval
  // mode, which is manual if left out. In the row for COLLECTED_IN_FUTURE, 15:30:00.001+05:30 is
  // 10:00:00.001 UTC, one millisecond after the time of the record.
  it.each<[string, Step[], Step, ApprovalMode?]>([
    ['NOT_CLAIMABLE', [], claim],
    ['NOT_CLAIMABLE', [collect, release('auto', '12')], claim],
    ['NOT_CLAIMABLE', [collect, notDone], claim],
    ['NOT_NOT_DONE', [collect], reopen],
    ['REASON_REQUIRED', [notDone], { ...reopen, ...blank }],
    ['IS_NOT_DONE', [collect, notDone], save('12')],
    ['IS_NOT_DONE', [notDone], breach],
    ['ALREADY_RELEASED', [collect, release('auto', '12')], notDone],
    ['COLLECTED_IN_FUTURE', [], { ...collect, collectedAt: '2025-03-10T15:30:00.001+05:30' }],
    ['NOT_COLLECTED', [], reject],
    ['REASON_REQUIRED', [collect], { ...reject, ...blank }],
    ['NOT_COLLECTED', [], undo],
    ['VALUES_SAVED', [collect, save('12')], undo],
    ['NOT_COLLECTED', [], save('12')],
    ['NOT_COLLECTED', [], submit],
    ['AUTOMATIC_MODE', [collect], submit, 'automatic'],
    ['NOT_SUBMITTED', [collect], sendBack],
    ['REASON_REQUIRED', [collect, submit], { type: 'LabTestSentBack', note: ' ' }],
    ['NOT_COLLECTED', [], release('auto', '12'), 'automatic'],
    ['MANUAL_MODE', [collect, submit], release('auto', '12')],
    ['NOT_SUBMITTED', [collect, save('12')], release('approved', '12')],
    ['NOT_RELEASED', [collect], revise('12')],
    ['REASON_REQUIRED', [], { ...notDone, ...blank }],
    ['REASON_REQUIRED', [], { ...breach, ...blank }],
  ])('%s (%#)', (code, before, step, mode = 'manual') => {
    // The step is logged on its own, so its time is 10:00 UTC however many steps come before it.
    const [event] = log(step);
    // If `log` returned no event, nothing would be thrown and the expectation would fail, so the
    // `event &&` can't hide a missing event.
    expect(() => event && checkLabEvent(testState(log(...before)), event, mode)).toThrow(expect.objectContaining({ code }));
  });

  it('a sample collected at the exact time of its record is not in the future', () => {
    const [event] = log({ ...collect, collectedAt: '2025-03-10T15:30:00+05:30' });
    if (event) checkLabEvent(testState([]), event, 'manual');
    // Confirms that the record's time equals 15:30+05:30. It also fails if there is no event, in
    // which case the `if` above would skip the check silently.
    expect(event?.at).toBe('2025-03-10T10:00:00.000Z');
  });
});

describe('the state of a test', () => {
  it('is empty without a record', () => {
    expect(testState([])).toMatchObject({ latestId: null, version: 0, releasedAt: null, claimedBy: null, clockStartedAt: null });
  });

  it('starts over with a new sample: values, remark and send-back note are cleared, and the clock restarts', () => {
    // This is the sixth step, so it is recorded at minute 5. Its `collectedAt` is minute 6, which
    // shows that the clock starts at the stated collection time and not at the time of the record.
    const again: Step = { ...collect, collectedAt: minute(6) };
    const state = testState(log(collect, save('12'), submit, sendBack, reject, again));
    expect(state).toMatchObject({ results: [], remark: '', sentBackNote: null, clockStartedAt: minute(6) });
    // A rejected sample stays in the list with the time and reason of its rejection, whereas
    // undoing a collection removes the entry.
    expect(state.collections).toMatchObject([
      { rejectedAt: minute(4), rejectReason: 'Clotted' },
      { rejectedAt: null, rejectReason: null },
    ]);
  });

  it('keeps every released version and the time of the first', () => {
    // The release is at minute 1 and the revisions are at minutes 2 and 3. `releasedAt` of the
    // test must stay at minute 1, while each version has its own time.
    const state = testState(log(collect, release('auto', '12'), revise('13'), { ...revise('14'), staffId: 'head' }));
    expect(state).toMatchObject({ version: 3, releasedAt: minute(1), results: [{ value: '14' }], remark: '14' });
    expect(state.versions).toMatchObject([
      { version: 1, mode: 'auto', reason: null, results: [{ value: '12' }], releasedAt: minute(1) },
      { version: 2, mode: 'revised', reason: 'Typing slip', results: [{ value: '13' }] },
      { version: 3, mode: 'revised', releasedBy: 'head', releasedAt: minute(3) },
    ]);
  });

  it('contains the id of the latest record that another record can follow', () => {
    // The claim, the breach reason and the move are r3 to r5. They must all be passed over, so the
    // id of the saved results remains.
    expect(testState(log(collect, save('12'), claim, breach, move)).latestId).toBe('r2');
  });

  it('contains the send-back note until values are submitted again', () => {
    // Saving doesn't clear the note. Only the submission that is added in the second expectation
    // does.
    const steps = [collect, submit, sendBack, save('12')];
    expect(testState(log(...steps)).sentBackNote).toBe('Repeat it');
    expect(testState(log(...steps, submit)).sentBackNote).toBeNull();
  });

  // Saving counts as a change even if the value is 12 as before, because the act of saving is
  // tracked and not the values. A submission without saving gives false for another reason: it
  // clears the note. With `save('13'), notDone, reopen` the result is true again, because the
  // reopening resets what the saving had set.
  it.each<[boolean, Step[]]>([
    [true, []],
    [true, [claim, move, notDone, reopen]],
    [false, [save('12')]],
    [false, [save('13'), save('12')]],
    [true, [save('13'), notDone, reopen]],
    [false, [submit]],
    [true, [submit, sendBack]],
    [true, [save('13'), submit, sendBack]],
    [false, [reject, collect]],
  ])('isUnchangedSinceSentBack is %s if these steps follow after a test was sent back: %j', (isUnchangedSinceSentBack, steps) => {
    const sentBack = log(collect, save('12'), submit, sendBack, ...steps);
    expect(testState(sentBack)).toMatchObject({ isUnchangedSinceSentBack });
  });
});

it.each<[string, string | null, Step[]]>([
  ['why it wasn’t done, if it was reopened', 'Too little sample', [save('12'), notDone, reopen]],
  ['nothing while it is marked as not done', null, [save('12'), notDone]],
  ['nothing once its results were submitted again', null, [save('12'), notDone, reopen, save('13'), submit]],
  ['nothing after an automatic release', null, [save('12'), notDone, reopen, save('13'), release('auto', '13')]],
  ['nothing with a new sample', null, [save('12'), notDone, reopen, reject, collect]],
  ['nothing if its sample was only recorded by mistake', null, [notDone, reopen, undo, collect]],
])('a test that wasn’t done says %s', (_, earlierNotDoneReason, steps) => {
  // None of these logs has a send-back, so only the reason for not doing the test can make it
  // count as unchanged. The flag can therefore be derived from the expected reason.
  const isUnchangedSinceSentBack = earlierNotDoneReason !== null;
  expect(testState(log(collect, ...steps))).toMatchObject({ earlierNotDoneReason, isUnchangedSinceSentBack });
});

it('a test that was reopened before its sample was collected has no old results', () => {
  // The reason is carried over only if there is a sample when the test is reopened. Here the
  // sample is collected afterwards, which must not bring the reason back.
  const state = testState(log(notDone, reopen, collect));
  expect(state).toMatchObject({ earlierNotDoneReason: null, isUnchangedSinceSentBack: false });
});

describe('who works on a test', () => {
  // Steps without their own time all get minute 1. So in the first row the claim and the saved
  // values have the same time, and the later one in the log wins. In the last row 15:00+05:30 is
  // 09:30 UTC, which is earlier than 10:00 UTC although its text sorts higher.
  it.each<[string, Step[], string]>([
    ['is the person who saved values last', [claim, { ...save('12'), staffId: 'saver' }], 'saver'],
    [
      'is not changed by an earlier claim that arrives late',
      [
        { ...save('12'), at: minute(5), staffId: 'saver' },
        { ...claim, at: minute(0) },
      ],
      'saver',
    ],
    [
      'is decided by the later record if two have the same time',
      [
        { ...claim, at: minute(1) },
        { ...claim, staffId: 'second' },
      ],
      'second',
    ],
    [
      'is decided by time, even with different UTC offsets',
      [
        { ...claim, at: '2025-03-10T10:00:00.000Z', staffId: 'late' },
        { ...claim, at: '2025-03-10T15:00:00+05:30', staffId: 'early' },
      ],
      'late',
    ],
  ])('%s', (_, steps, staffId) =>
    expect(testState(log(collect, ...steps.map(step => ({ at: minute(1), ...step })))).claimedBy).toBe(staffId),
  );

  it('does not depend on the order in which claims arrive', async () => {
    // Each claim has a different time, so no tie can make the result depend on the order. The
    // claim of staff 5 is the latest.
    const claims = Array.from({ length: 6 }, (_, index): Step => ({ ...claim, at: minute(index), staffId: `staff ${index}` }));
    // A minimum length of 6 for six claims means that none is left out, so only their order
    // varies.
    await fc.assert(
      fc.property(fc.shuffledSubarray(claims, { minLength: 6 }), arrived => {
        expect(testState(log(...arrived)).claimedBy).toBe('staff 5');
      }),
    );
  });
});
