import type { LabTestLog } from '@orvane/contracts';
import type { ChainedEvent, LabEvent } from '@orvane/domain';
import type { LabTestRecord } from '../store/index.ts';

/** The fields of a record that are sent to the lab's server as payload. */
export function recordPayload({ id: _id, staffId: _staffId, occurredAt: _at, ...payload }: LabTestRecord): LabTestLog {
  return payload;
}

/** A record in the form in which records are linked to the record that they follow. */
export function chainedOf({ labTestId: _test, labBusinessDay: _day, occurredAt, ...event }: LabTestRecord): ChainedEvent {
  return { ...event, at: occurredAt };
}

/** A record in the form in which a test's state is calculated and checked. */
export function labEventOf(record: LabTestRecord): LabEvent {
  const chained = chainedOf(record);
  if (!('after' in chained)) return chained;
  const { after: _, ...event } = chained;
  return event;
}
