import type { LabTestStage } from '@orvane/domain';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { openBench, SECRET, type TestBench, value } from '../../test/bench.ts';
import { expectRefusal } from '../../test/lab.ts';
import { ASHA, CHITRA, id, OTHER_LAB, SOURCES } from '../../test/small-lab.ts';
import type { LabTestRecord } from '../store/index.ts';

let bench: TestBench;
beforeAll(() => {
  bench = openBench();
});
afterAll(() => bench.close());

const STAGES = ['waiting', 'collected', 'in-progress', 'submitted', 'released', 'not-done'] as const satisfies LabTestStage[];

type Command = (labTestId: string, ctx?: ReturnType<TestBench['as']>, text?: string) => Promise<unknown>;

const results = [value('HB', '13.1')];

/**
 * Every command on a test. `outcomes` lists what the command does at each of the stages in `STAGES`: the test's next stage or the
 * error code.
 */
const COMMANDS: Record<string, { run: Command; outcomes: string[] }> = {
  CollectSamples: {
    run: (labTestId, ctx = bench.as()) =>
      bench.collect.execute(ctx, { labTestIds: [labTestId], collectedBy: ASHA, collectedAt: bench.clock.now().toISOString() }),
    outcomes: ['collected', 'ALREADY_COLLECTED', 'ALREADY_COLLECTED', 'ALREADY_COLLECTED', 'ALREADY_RELEASED', 'IS_NOT_DONE'],
  },
  RejectSample: {
    run: (labTestId, ctx = bench.as(), reason = 'Clotted') => bench.reject.execute(ctx, { labTestId, reason }),
    outcomes: ['NOT_COLLECTED', 'waiting', 'waiting', 'waiting', 'ALREADY_RELEASED', 'IS_NOT_DONE'],
  },
  UndoCollection: {
    run: (labTestId, ctx = bench.as()) => bench.undo.execute(ctx, { labTestId }),
    outcomes: ['NOT_COLLECTED', 'waiting', 'VALUES_SAVED', 'VALUES_SAVED', 'ALREADY_RELEASED', 'IS_NOT_DONE'],
  },
  ClaimTest: {
    run: (labTestId, ctx = bench.as()) => bench.claim.execute(ctx, { labTestId }),
    outcomes: ['NOT_CLAIMABLE', 'collected', 'in-progress', 'submitted', 'NOT_CLAIMABLE', 'NOT_CLAIMABLE'],
  },
  SendBack: {
    run: (labTestId, ctx = bench.as(), note = 'Repeat it') => bench.sendBack.execute(ctx, { labTestId, note }),
    outcomes: ['NOT_SUBMITTED', 'NOT_SUBMITTED', 'NOT_SUBMITTED', 'in-progress', 'ALREADY_RELEASED', 'IS_NOT_DONE'],
  },
  MarkNotDone: {
    run: (labTestId, ctx = bench.as(), reason = 'Left') => bench.markNotDone.execute(ctx, { labTestId, reason }),
    outcomes: ['not-done', 'not-done', 'not-done', 'not-done', 'ALREADY_RELEASED', 'IS_NOT_DONE'],
  },
  Reopen: {
    run: (labTestId, ctx = bench.as(), reason = 'Came back') => bench.reopen.execute(ctx, { labTestId, reason }),
    outcomes: ['NOT_NOT_DONE', 'NOT_NOT_DONE', 'NOT_NOT_DONE', 'NOT_NOT_DONE', 'NOT_NOT_DONE', 'waiting'],
  },
  ChangeTestSource: {
    run: (labTestId, ctx = bench.as()) =>
      bench.changeSource.execute(ctx, { labTestIds: [labTestId], sourceId: SOURCES.analyser }),
    outcomes: STAGES.slice(),
  },
  SaveResults: {
    run: (labTestId, ctx = bench.as(), remark = '') => bench.save.execute(ctx, { ...bench.seen(labTestId), results, remark }),
    outcomes: ['NOT_COLLECTED', 'in-progress', 'in-progress', 'submitted', 'ALREADY_RELEASED', 'IS_NOT_DONE'],
  },
  SubmitTests: {
    run: (labTestId, ctx = bench.as()) => bench.submit.execute(ctx, { tests: [bench.seen(labTestId)] }),
    outcomes: ['NOT_COLLECTED', 'NOTHING_TO_SUBMIT', 'submitted', 'submitted', 'ALREADY_RELEASED', 'IS_NOT_DONE'],
  },
  ApproveTests: {
    run: (labTestId, ctx = bench.as()) => bench.approve.execute(ctx, { tests: [bench.seen(labTestId)], secret: SECRET }),
    outcomes: ['NOT_COLLECTED', 'NOT_SUBMITTED', 'NOT_SUBMITTED', 'released', 'ALREADY_RELEASED', 'IS_NOT_DONE'],
  },
  ReviseLabTest: {
    run: (labTestId, ctx = bench.as(), reason = 'Typing slip') =>
      bench.revise.execute(ctx, { ...bench.seen(labTestId), results, remark: '', reason, secret: SECRET }),
    outcomes: ['NOT_RELEASED', 'NOT_RELEASED', 'NOT_RELEASED', 'NOT_RELEASED', 'released', 'IS_NOT_DONE'],
  },
};

describe.each(Object.entries(COMMANDS))('%s', (name, { run, outcomes }) => {
  test.each(STAGES.map((stage, index) => [stage, outcomes[index] ?? '']))('makes of a test %s: %s', async (stage, outcome) => {
    const labTestId = await bench.testAt(stage);
    if (outcome === outcome.toUpperCase()) return expectRefusal(bench, outcome, () => run(labTestId));
    await run(labTestId);
    expect(bench.state(labTestId).stage).toBe(outcome);
  });

  test('refuses a test that is unknown or belongs to another lab', async () => {
    await expectRefusal(bench, 'TEST_NOT_FOUND', () => run(id(5)));
    const labTestId = await bench.testAt('submitted');
    await expectRefusal(bench, 'TEST_NOT_FOUND', () => run(labTestId, { ...bench.as(), labId: OTHER_LAB }));
  });

  test('is refused if two computers changed the test independently, unless the command does not build on earlier records', async () => {
    const labTestId = await bench.testAt('in-progress');
    await bench.pull(savedElsewhere(labTestId));
    const code = ON_SPLIT.get(name) ?? 'TEST_SPLIT';
    if (code === 'written') await run(labTestId);
    else await expectRefusal(bench, code, () => run(labTestId));
  });
});

const ON_SPLIT = new Map([
  ['CollectSamples', 'ALREADY_COLLECTED'],
  ['ClaimTest', 'written'],
  ['ChangeTestSource', 'written'],
]);

/** Results that another computer saved for the same sample. */
function savedElsewhere(labTestId: string): LabTestRecord {
  const [collected] = bench.store.tx.lab.records(labTestId);
  const occurredAt = bench.clock.now().toISOString();
  return {
    id: bench.ids.next(),
    staffId: CHITRA,
    occurredAt,
    labTestId,
    labBusinessDay: '2025-03-10',
    type: 'LabTestResultsSaved',
    after: collected?.id ?? null,
    results: [value('HB', '9')],
    remark: '',
  };
}

test.each([
  ['RejectSample', 'collected'],
  ['SendBack', 'submitted'],
  ['MarkNotDone', 'waiting'],
  ['Reopen', 'not-done'],
  ['SaveResults', 'collected'],
  ['ReviseLabTest', 'released'],
] as const)('%s refuses a text that the server of the lab would refuse', async (name, stage) => {
  const labTestId = await bench.testAt(stage);
  const run = (text: string) => () => COMMANDS[name]?.run(labTestId, bench.as(), text) ?? Promise.resolve();
  await expectRefusal(bench, 'INVALID_INPUT', run('Clotted\u0007'));
  await expectRefusal(bench, 'INVALID_INPUT', run('x'.repeat(2001)));
  if (name !== 'SaveResults') await expectRefusal(bench, 'REASON_REQUIRED', run(' \t'));
});

test('a reason for lateness can be added once a test is past its target, also if it was released late', async () => {
  const late = (labTestId: string, reason = ' Power cut ') => bench.addBreachReason.execute(bench.as(), { labTestId, reason });
  const [waiting, collected, released] = [
    await bench.testAt('waiting'),
    await bench.testAt('collected'),
    await bench.testAt('submitted'),
  ];
  const inTime = await bench.testAt('released');
  bench.clock.tick(60 * 60_000); // exactly the test's turnaround target
  await expectRefusal(bench, 'NOT_BREACHED', () => late(collected));
  bench.clock.tick(1);
  await bench.approve.execute(bench.as(), { tests: [bench.seen(released)], secret: SECRET });
  await expectRefusal(bench, 'NOT_BREACHED', () => late(waiting));
  await expectRefusal(bench, 'NOT_BREACHED', () => late(inTime));
  await expectRefusal(bench, 'REASON_REQUIRED', () => late(collected, ' '));
  await expectRefusal(bench, 'TEST_NOT_FOUND', () => late(id(5)));

  await late(released);
  await bench.pull(savedElsewhere(collected), savedElsewhere(collected));
  const record = await late(collected);
  expect(record).not.toHaveProperty('after');
  expect([released, collected].map(labTestId => bench.state(labTestId).sloBreachReasons)).toEqual([['Power cut'], ['Power cut']]);
});
