// The events in a lab test's log: what was done, when it was recorded and by whom.
import type { LabTestLog } from '@orvane/contracts';

interface Recorded {
  id: string;
  /** The time when the event was recorded. */
  at: string;
  staffId: string;
}

type ChainedOf<Payload> = Payload extends LabTestLog ? Omit<Payload, 'labTestId' | 'labBusinessDay'> & Recorded : never;
type EventOf<Payload> = Payload extends LabTestLog ? Omit<Payload, 'labTestId' | 'labBusinessDay' | 'after'> & Recorded : never;

/**
 * A lab event with `after`, the id of the event before it. Events that stand alone, such as the reason for a late test, have no
 * `after`.
 */
export type ChainedEvent = ChainedOf<LabTestLog>;
export type LabEvent = EventOf<LabTestLog>;

type OutsideType = 'LabTestSloBreachReasonAdded' | 'LabTestClaimed' | 'LabTestSourceChanged';
export type OutsideEvent = Extract<LabEvent, { type: OutsideType }>;

const OUTSIDE_TYPES: ReadonlySet<string> = new Set<OutsideType>([
  'LabTestSloBreachReasonAdded',
  'LabTestClaimed',
  'LabTestSourceChanged',
]);

/**
 * Returns true for events without `after`. All other events of a test form a chain, in which `after` is the previous event's id.
 */
export function outsideChains(event: LabEvent): event is OutsideEvent {
  return OUTSIDE_TYPES.has(event.type);
}
