import type { LabTestLog } from '@orvane/contracts';
import type { ChainedEvent, LabEvent } from '@orvane/domain';
import type { LabTestRecord } from '../store/index.ts';

/** The fields of a record that are sent to the lab's server as payload. */
export function recordPayload({ id: _id, staffId: _staffId, occurredAt: _at, ...payload }: LabTestRecord): LabTestLog {
  return payload;
}

/**
 * Converts a test's record to an event. The field `after` holds the id of the previous record, which puts the events in order.
 */
export function chainedOf({ labTestId: _test, labBusinessDay: _day, occurredAt, ...event }: LabTestRecord): ChainedEvent {
  return { ...event, at: occurredAt };
}

/** Converts a test's record to an event. Leaves out the field `after`, which only links the record to the previous one. */
export function labEventOf(record: LabTestRecord): LabEvent {
  const chained = chainedOf(record);
  if (!('after' in chained)) return chained;
  const { after: _, ...event } = chained;
  return event;
}
