import type { ChangeEntry } from '@orvane/contracts';
import type { PatientState } from '@orvane/domain';
import type { StoredAuditEvent, UnitOfWorkTx } from '../store/index.ts';

/**
 * Reasons why a valid change isn't sent yet. `HELD_BY_REFUSED`: it depends on a refused change. `HELD_BY_UNIT`: it was saved
 * together with a change that is refused, in conflict or held back.
 */
export const HELD_BY_REFUSED = 'HELD_BY_REFUSED';
export const HELD_BY_UNIT = 'HELD_BY_UNIT';
/**
 * The `reason` of a conflict if the server's version of the patient was missing or unreadable. This computer then still shows its
 * own version.
 */
export const NOT_ADOPTED = 'NOT_ADOPTED';

/** A change made on this computer that the server refused or found in conflict. */
export interface FlaggedChange {
  id: string;
  entry: ChangeEntry;
  status: 'conflicted' | 'refused';
  /**
   * Why the change was refused or held back. Null if there was only a conflict, and the server's version of the patient is now
   * stored on this computer.
   */
  reason: string | null;
  /**
   * The server's version of the patient, stored when the conflict was found. Null if there was no conflict, or if that version is
   * unreadable.
   */
  savedCurrent: PatientState | null;
  authorName: string;
  /** True if the same record has unsent changes that are later (`pendingBehind`) or earlier (`pendingAhead`) than this one. */
  pendingBehind: boolean;
  pendingAhead: boolean;
  /** The ids of all later changes of the same record that the server hasn't accepted yet, oldest first. */
  behindIds: string[];
  /**
   * The number of the invoice to which the change belongs. Null if the change creates the invoice itself, belongs to no invoice,
   * or if the invoice isn't on this computer.
   */
  patientInvoiceNumber: string | null;
  /** True if the change is about a patient who has invoices on this computer. */
  hasInvoices: boolean;
}

/**
 * A user's decision on a refused or conflicting change. The decision isn't applied if the record may have changed in the
 * meantime.
 */
export interface SettlePlan {
  id: string;
  /**
   * The server's version of the patient, which replaces the one on this computer. Null if the server never saved this patient.
   */
  adopted: PatientState | null;
  expectedBehind: readonly string[];
  /**
   * How far this computer had read the server's log of changes before it fetched the patient. If it has read more since, the
   * fetched version may be outdated.
   */
  cursor: string;
  audit: readonly StoredAuditEvent[];
  /**
   * Set if the server never saved the patient, who is now registered again with this data. Later changes to the patient were
   * based on the first registration, so each becomes a conflict that the user must resolve.
   */
  keepBehindOn?: PatientState;
}

/**
 * Called in the transaction that resolves a refused or conflicting change. This function can, for example, save the user's own
 * edit again.
 */
export type SettlementFollowUp = (tx: UnitOfWorkTx) => void | Promise<void>;

/**
 * Reads refused and conflicting changes, and stores how the user resolves them. Throws a `DomainError` with one of the codes
 * CONFLICT_NOT_FOUND, CONFLICT_CHANGED, PATIENT_HAS_INVOICES and CURSOR_MOVED.
 */
export interface ConflictStore {
  /** All refused and conflicting changes, oldest first. */
  flagged(): Promise<FlaggedChange[]>;
  cursor(): Promise<string>;
  /**
   * Checks whether the user's decision on a change (`plan`) can still be applied. Throws if not, for example because newer
   * changes have arrived. Call this before sending the decision to the server.
   */
  check(plan: SettlePlan): Promise<void>;
  settle(plan: SettlePlan, followUp: SettlementFollowUp): Promise<void>;
}
