// Starts the whole back end at a made-up lab, for automated tests. The lab has the records of one day, the manager is logged in,
// and there is a valid payload for every request.
import { REQUESTS } from '@orvane/requests';
import { onTestFinished } from 'vitest';
import { enrol } from '../../../core/sync/test/enrol.ts';
import { openBackEnd } from './back-end.ts';
import { createFakeDesktop } from './desktop.ts';
import { validPayloads } from './valid-payloads.ts';
import { createWorkingDay } from './working-day.ts';

export type Key = keyof typeof REQUESTS;

/**
 * Starts the back end and creates the records of one working day. `whenDone` receives functions that close everything again, and
 * must run them later. By default, they run at the end of the automated test.
 */
export async function openWorkingLab(whenDone: (close: () => Promise<void> | void) => void = onTestFinished) {
  const desktop = createFakeDesktop();
  whenDone(desktop.close);
  const backEnd = await openBackEnd(desktop.output);
  whenDone(backEnd.close);
  await backEnd.activate();
  const { labComputerId } = await enrol(backEnd.server, 'Reception', 'T2');
  await backEnd.login('anjali');
  const day = await createWorkingDay(backEnd.api, labComputerId);
  const payloads: Record<string, unknown> = validPayloads(day);

  const ask = async (key: Key, payload = payloads[key]): Promise<string> => {
    const answer = await backEnd.ask(REQUESTS[key].channel, payload);
    return answer.ok ? 'ok' : answer.code;
  };
  async function askAll(keys: Key[]): Promise<Partial<Record<Key, string>>> {
    const answers: Partial<Record<Key, string>> = {};
    for (const key of keys) answers[key] = await ask(key);
    return answers;
  }
  return { ...backEnd, desktop, day, payloads, ask, askAll };
}
