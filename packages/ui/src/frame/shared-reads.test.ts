/*
 * Checks request sharing against a frozen fake bridge that logs each call it receives. The log's
 * length doubles as the answer, so a shared answer shows up as a repeated number.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { Bridge } from '@orvane/requests';
import { expect, test } from 'vitest';
import { withSharedReads } from './shared-reads.ts';

test('identical requests made at the same moment are sent only once, and later ones are sent again', async () => {
  const asked: string[] = [];
  const bridge = Object.freeze({
    async salesSummary({ from }: { from: string }) {
      asked.push(from);
      if (from === 'offline') throw new Error('OFFLINE');
      return asked.length;
    },
    lock: async () => asked.push('lock'),
  });
  const api = withSharedReads(bridge as unknown as Bridge);
  const sales = (from: string) => api.salesSummary({ from, to: from, groupBy: 'none' });

  // The third call gets the first one's promise, so the log holds two entries and the answers are
  // 1, 2, 1.
  expect(await Promise.all([sales('1'), sales('2'), sales('1')])).toEqual([1, 2, 1]);
  // Lets the zero-delay timer that forgets finished questions run first.
  await wait(5);
  expect(await sales('1')).toBe(3);
  const refused = await Promise.allSettled([sales('offline'), sales('offline')]);
  expect(refused.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  await Promise.all([api.lock(), api.lock()]);
  // `lock` appears twice because it isn't among the wrapped functions, while the two failing reads
  // logged a single 'offline'.
  expect(asked).toEqual(['1', '2', '1', 'offline', 'lock', 'lock']);
});
