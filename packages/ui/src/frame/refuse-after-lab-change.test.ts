/*
 * Checks the wrapper around the bridge with lab changes that the test settles by hand, so that a
 * request can be caught while a change is still open. The fake bridges note in `sent` what reached
 * them, which tells a held or refused request from one that went through.
 */
import type { Bridge } from '@orvane/requests';
import { expect, test } from 'vitest';
import { refuseAfterLabChange } from './refuse-after-lab-change.ts';

test('a slow save of one lab sends nothing to the next lab, but goes on if the lab could not be changed', async () => {
  const sent: string[] = [];
  let picked = Promise.withResolvers<void>();
  // A proxy made directly on a frozen object may not return other functions in place of its own,
  // so the wrapper needs a separate target.
  const bridge = Object.freeze({
    pickLab: () => picked.promise,
    saveClient: async ({ name }: { name: string }) => sent.push(name),
  });
  const api = refuseAfterLabChange(bridge as unknown as Bridge, 'kayal') as unknown as typeof bridge & Bridge;

  const attempt = api.pickLab('hills');
  const waiting = api.saveClient({ name: 'City Clinic' });
  await Promise.resolve();
  expect(sent).toEqual([]);
  picked.reject(new Error('OFFLINE'));
  await expect(attempt).rejects.toThrow('OFFLINE');
  await waiting;
  expect(sent).toEqual(['City Clinic']);

  // `pickLab` reads `picked` at each call, so the second change gets this new promise.
  picked = Promise.withResolvers();
  const [change, late] = [api.pickLab('hills'), api.saveClient({ name: 'Hill Clinic' })];
  picked.resolve();
  await change;
  await expect(late).rejects.toThrow('LAB_CHANGED');
  await expect(api.saveClient({ name: 'Sea Clinic' })).rejects.toThrow('LAB_CHANGED');
  expect(sent).toEqual(['City Clinic']);
});

test('a lab’s new name is not read again once the user has chosen another lab, because this would choose the old lab', async () => {
  const picked = Promise.withResolvers<void>();
  const sent: string[] = [];
  const bridge = {
    pickLab(labId: string) {
      sent.push(labId);
      return picked.promise;
    },
  };
  const api = refuseAfterLabChange(bridge as unknown as Bridge, 'kayal');
  // 'kayal' is the open lab, so this second call waits for the first and is then refused.
  const [change, reading] = [api.pickLab('hills'), api.pickLab('kayal')];
  picked.resolve();
  await change;
  await expect(reading).rejects.toThrow('LAB_CHANGED');
  expect(sent).toEqual(['hills']);
});
