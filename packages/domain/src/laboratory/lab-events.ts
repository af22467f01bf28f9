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
 * Whether an event stands alone and follows no other event. Three kinds do so: the reason for a late test, a claim (a staff
 * member takes over the test), and a move to another machine or lab. All other events form a chain, in which each follows the one
 * before.
 */
export function outsideChains(event: LabEvent): event is OutsideEvent {
  return OUTSIDE_TYPES.has(event.type);
}
