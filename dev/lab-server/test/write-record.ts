import { randomUUID } from 'node:crypto';
import { type ChangeEntry, EVENT_TYPES, type EventPayload, eventTypeSchemaVersion, type PayloadType } from '@orvane/contracts';
import type { Lab } from '../src/index.ts';
import { pushUnits } from '../src/push.ts';

export interface Writer {
  labComputerId: string;
  staffId: string;
  /** When the record was made; now, if left out. */
  occurredAt?: string;
}

/**
 * Sends a record to the server as if it came from one of the lab's computers. The application's own checks are skipped. Returns
 * the record's id.
 */
export function writeRecord<Type extends PayloadType>(
  lab: Lab,
  { labComputerId, staffId, occurredAt = lab.now() }: Writer,
  type: Type,
  payload: EventPayload<Type>,
  aggregateId: string = randomUUID(),
): string {
  const computer = lab.setup.computers.find(({ id }) => id === labComputerId);
  if (!computer) throw new Error('The lab has no such computer');
  const entry: ChangeEntry = {
    id: randomUUID(),
    labId: lab.id,
    labComputerId,
    actorId: staffId,
    aggregateType: EVENT_TYPES[type].aggregateType as ChangeEntry['aggregateType'],
    aggregateId,
    type,
    schemaVersion: eventTypeSchemaVersion(type),
    baseVersion: 0,
    payload,
    occurredAt,
  };
  const revisions = { catalog: null, invoicing: null, reportSetup: null, directory: null };
  const [result] = pushUnits(lab, computer, [{ id: randomUUID(), revisions, entries: [entry] }]);
  if (result?.status !== 'applied') throw new Error(`The lab did not take ${type}: ${JSON.stringify(result)}`);
  return aggregateId;
}
