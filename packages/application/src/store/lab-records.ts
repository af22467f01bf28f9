import type { LabTestLog } from '@orvane/contracts';

/** One recorded step of a lab test: the synced data, who made the record and when. Records are never changed. */
export type LabTestRecord = LabTestLog & { id: string; staffId: string; occurredAt: string };

/**
 * Several computers changed the same test independently, and a user chose online whose changes to keep. Each computer's records
 * of the test form a chain. The id of the last record (the head) identifies the chain.
 */
export interface ChainChoice {
  id: string;
  labTestId: string;
  chosenHeadId: string;
  supersededHeadIds: string[];
  /** The user who chose which computer's changes to keep. Null if the server didn't name the user. */
  staffId: string | null;
  chosenAt: string;
}

/** The released value of a parameter from the patient's latest earlier invoice that has one. */
export interface PreviousResult {
  value: string;
  /** The unit in which the value was reported. Missing if the lab's server didn't send it. */
  unit?: string;
  /** When the earlier invoice was placed. If the lab's server didn't send this time, when the value was released. */
  placedAt: string;
}
