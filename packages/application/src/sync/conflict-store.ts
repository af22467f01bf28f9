import type { ChangeEntry } from '@orvane/contracts';
import type { PatientState } from '@orvane/domain';
import type { StoredAuditEvent, UnitOfWorkTx } from '../store/index.ts';

/**
 * Reasons why a valid change is held back: it depends on a refused change, or it was saved together with a change that a user
 * must settle first.
 */
export const HELD_BY_REFUSED = 'HELD_BY_REFUSED';
export const HELD_BY_UNIT = 'HELD_BY_UNIT';
/**
 * The reason stored with a conflict if the server sent no readable version of the patient. This computer then still shows its own
 * version.
 */
export const NOT_ADOPTED = 'NOT_ADOPTED';

/** A change made on this computer that the server refused or found in conflict. */
export interface FlaggedChange {
  id: string;
  entry: ChangeEntry;
  status: 'conflicted' | 'refused';
  /** Why the change was refused or held back. Null for a conflict after which this computer took over the server's version. */
  reason: string | null;
  /** The server's version of the patient, stored when the conflict was found. Null if there is none. */
  savedCurrent: PatientState | null;
  authorName: string;
  /** Whether unsent changes of the same record were made after this change (`pendingBehind`) or before it (`pendingAhead`). */
  pendingBehind: boolean;
  pendingAhead: boolean;
  /** The ids of all later changes of the same record, unsent or held back, in the order made. */
  behindIds: string[];
  /**
   * The number of the invoice to which the change belongs. Null for a patient's change, or if the invoice isn't on this computer.
   */
  patientInvoiceNumber: string | null;
  /** Whether the patient has invoices on this computer. False for changes of other records. */
  hasInvoices: boolean;
}

/**
 * A user's decision on a refused or conflicting change. It is applied only if the outbox and the position in the lab's log are
 * still as given in this plan.
 */
export interface SettlePlan {
  id: string;
  /** The server's version to adopt. Null if the server never saved this patient. */
  adopted: PatientState | null;
  expectedBehind: readonly string[];
  /** The position in the lab's log before the server's version was fetched. */
  cursor: string;
  audit: readonly StoredAuditEvent[];
  /**
   * Set if the server never saved the patient, and the user registers the patient again. Later changes will be based on this new
   * registration.
   */
  keepBehindOn?: PatientState;
}

/** Further steps in the transaction that settles a change, such as making the user's edit again. */
export type SettlementFollowUp = (tx: UnitOfWorkTx) => void | Promise<void>;

/**
 * Reads and settles refused and conflicting changes. Throws a `DomainError` with one of the codes CONFLICT_NOT_FOUND,
 * CONFLICT_CHANGED, PATIENT_HAS_INVOICES and CURSOR_MOVED.
 */
export interface ConflictStore {
  /** All refused and conflicting changes, in the order made. */
  flagged(): Promise<FlaggedChange[]>;
  cursor(): Promise<string>;
  /**
   * Throws if the outbox or the log position has changed since the plan was made. Called before anything is sent to the server.
   */
  check(plan: SettlePlan): Promise<void>;
  settle(plan: SettlePlan, followUp: SettlementFollowUp): Promise<void>;
}
