import type { LabServer } from '../lab-server/src/index.ts';
import { runOffice } from './office.ts';
import { fillPastDays } from './past-days.ts';

/** Gives a new demo lab its past: what its office did over months, and the work of its last days. */
export async function givePast(server: LabServer, now = new Date()): Promise<void> {
  await runOffice(server, now);
  await fillPastDays(server, now);
}
