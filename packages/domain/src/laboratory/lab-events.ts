// The records of a lab test's log as the rules read them: what was done, when it was recorded and by whom.
import type { LabTestLog } from '@orvane/contracts';

interface Recorded {
  id: string;
  /** The instant it was recorded. */
  at: string;
  staffId: string;
}

type ChainedOf<Payload> = Payload extends LabTestLog ? Omit<Payload, 'labTestId' | 'labBusinessDay'> & Recorded : never;
type EventOf<Payload> = Payload extends LabTestLog ? Omit<Payload, 'labTestId' | 'labBusinessDay' | 'after'> & Recorded : never;

/** A lab event with the id of the record it follows, `after`; the outside events have none. */
export type ChainedEvent = ChainedOf<LabTestLog>;
export type LabEvent = EventOf<LabTestLog>;

type OutsideType = 'LabTestSloBreachReasonAdded' | 'LabTestClaimed' | 'LabTestSourceChanged';
export type OutsideEvent = Extract<LabEvent, { type: OutsideType }>;

const OUTSIDE_TYPES: ReadonlySet<string> = new Set<OutsideType>([
  'LabTestSloBreachReasonAdded',
  'LabTestClaimed',
  'LabTestSourceChanged',
]);

/** Breach reasons, claims and source moves follow no record: they belong to whatever work stands. */
export function outsideChains(event: LabEvent): event is OutsideEvent {
  return OUTSIDE_TYPES.has(event.type);
}
