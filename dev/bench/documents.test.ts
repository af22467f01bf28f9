import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { longTable, tablePdf } from './documents.ts';

/** The CPU time that this thread has used, in milliseconds. A busy computer affects it far less than the clock's time. */
function worked(): number {
  const { user, system } = process.threadCpuUsage();
  return (user + system) / 1000;
}

it('lets other work run at least every 200 ms while it makes a long table', { retry: 2 }, async () => {
  await tablePdf(longTable(100));
  const table = longTable(5000);
  let last = worked();
  const pdf = tablePdf(table);
  let isDone = false;
  pdf.finally(() => {
    isDone = true;
  });
  const turns = [];
  while (!isDone) {
    await nextTurn();
    const now = worked();
    turns.push(now - last);
    last = now;
  }
  expect((await pdf).length).toBeGreaterThan(100_000);
  expect(Math.max(...turns)).toBeLessThan(200);
});
