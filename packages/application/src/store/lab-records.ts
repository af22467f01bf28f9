import type { LabTestLog } from '@orvane/contracts';

/** One entry of a lab test's log, written once: the payload of its change entry, who made it and when. */
export type LabTestRecord = LabTestLog & { id: string; staffId: string; occurredAt: string };

/** A person's choice, made online, of the chain that stands for a test worked on two computers. */
export interface ChainChoice {
  id: string;
  labTestId: string;
  chosenHeadId: string;
  supersededHeadIds: string[];
  /** Null when the choice names nobody. */
  staffId: string | null;
  chosenAt: string;
}

/** A parameter's last released value for a patient. */
export interface PreviousResult {
  value: string;
  /** As copied with its test; the lab's server gives none. */
  unit?: string;
  releasedAt: string;
}
