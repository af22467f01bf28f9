import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { longTable, tablePdf } from './documents.ts';

/** What this thread has worked, in milliseconds: a busy computer stretches these far less than the clock's. */
function worked(): number {
  const { user, system } = process.threadCpuUsage();
  return (user + system) / 1000;
}

it('lets other work through while it makes a long table, at least every 200 ms', { retry: 2 }, async () => {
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
