import { expect, test } from 'vitest';
import { openBench, SECRET, value } from '../../test/bench.ts';
import { CHITRA } from '../../test/small-lab.ts';

test.each([
  { behind: 5, at: '2025-03-10T18:32:00.001Z', labBusinessDay: '2025-03-11' },
  { behind: 20, at: '2025-03-10T18:32:00.001Z', labBusinessDay: '2025-03-11' },
  { behind: 21, at: '2025-03-10T18:11:00.000Z', labBusinessDay: '2025-03-10' },
])(
  'results of 00:02 are corrected on a computer whose clock is $behind minutes behind',
  async ({ behind, at, labBusinessDay }) => {
    const bench = openBench();
    const labTestId = await bench.testAt('submitted');
    bench.clock.set('2025-03-11T00:02:00+05:30');
    await bench.approve.execute(bench.as(CHITRA), { tests: [bench.seen(labTestId)], secret: SECRET });
    bench.clock.tick(-behind * 60_000);
    const revision = { results: [value('HB', '12.4')], remark: '', reason: 'Typed wrongly', secret: SECRET };
    const record = await bench.revise.execute(bench.as(CHITRA), { ...bench.seen(labTestId), ...revision });
    expect(record).toMatchObject({ occurredAt: at, labBusinessDay });
    expect(bench.store.outbox.pending().at(-1)).toMatchObject({ occurredAt: at, payload: { labBusinessDay } });
    bench.close();
  },
);

test.each([
  { collected: '10:30', at: '2025-03-10T05:31:00.000Z' },
  { collected: '11:05', at: '2025-03-10T05:35:00.001Z' },
])(
  'results entered at 11:08 by a clock that is ahead can be released at 11:01, but after the collection at $collected',
  async ({ collected, at }) => {
    const bench = openBench();
    const labTestId = await bench.testAt('waiting');
    const setTime = (time: string) => bench.clock.set(`2025-03-10T${time}:00+05:30`);
    setTime(collected);
    await bench.bring(labTestId, 'collected');
    setTime('11:08');
    await bench.save.execute(bench.as(), { ...bench.seen(labTestId), results: [value('HB', '14.2')], remark: '' });
    await bench.submit.execute(bench.as(), { tests: [bench.seen(labTestId)] });
    setTime('11:01');
    const [record] = await bench.approve.execute(bench.as(CHITRA), { tests: [bench.seen(labTestId)], secret: SECRET });
    expect(record).toMatchObject({ type: 'LabTestReleased', occurredAt: at });
    bench.close();
  },
);
