import type { LabTestLog } from '@orvane/contracts';
import type { ChainedEvent, LabEvent } from '@orvane/domain';
import type { LabTestRecord } from '../store/index.ts';

/** What a record stores as its body and sends to the lab's server. */
export function recordPayload({ id: _id, staffId: _staffId, occurredAt: _at, ...payload }: LabTestRecord): LabTestLog {
  return payload;
}

/** A record as the chains link it: with the record it follows, unless it stands outside them. */
export function chainedOf({ labTestId: _test, labBusinessDay: _day, occurredAt, ...event }: LabTestRecord): ChainedEvent {
  return { ...event, at: occurredAt };
}

/** A record as the rules of a test's state replay and check it. */
export function labEventOf(record: LabTestRecord): LabEvent {
  const chained = chainedOf(record);
  if (!('after' in chained)) return chained;
  const { after: _, ...event } = chained;
  return event;
}
