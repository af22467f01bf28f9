import type { ChangeEntry } from '@orvane/contracts';
import type { PatientState } from '@orvane/domain';
import type { StoredAuditEvent, UnitOfWorkTx } from '../store/index.ts';

/** Why a change is kept back although nothing is wrong with it: one it depends on, or one made together with it, is. */
export const HELD_BY_REFUSED = 'HELD_BY_REFUSED';
export const HELD_BY_UNIT = 'HELD_BY_UNIT';
/** The server reported a conflict without a patient that this version can read, so the patient here is not the server's. */
export const NOT_ADOPTED = 'NOT_ADOPTED';

/** A change made on this computer that the server refused or found in conflict. */
export interface FlaggedChange {
  id: string;
  entry: ChangeEntry;
  status: 'conflicted' | 'refused';
  /** Null for a conflict whose server version was adopted here. */
  reason: string | null;
  /** The server's version of the patient, as saved with the conflict. */
  savedCurrent: PatientState | null;
  authorName: string;
  /** An unsent change of the same record was made after it, or before it. */
  pendingBehind: boolean;
  pendingAhead: boolean;
  /** Every later change of the same record, sent or held alike, in the order made. */
  behindIds: string[];
  /** Null for a patient's change, or when the invoice is not held here. */
  patientInvoiceNumber: string | null;
  /** Whether invoices held here are the patient's; never those of another record. */
  hasInvoices: boolean;
}

/** A decision on one change, with what the outbox must still look like for it to hold. */
export interface SettlePlan {
  id: string;
  /** The server's version to take over; null when the server never saved this patient. */
  adopted: PatientState | null;
  expectedBehind: readonly string[];
  /** The cursor before the server's version was fetched. */
  cursor: string;
  audit: readonly StoredAuditEvent[];
  /** The state of a registration made again, on which later changes then build. */
  keepBehindOn?: PatientState;
}

/** What may follow a settlement inside its transaction, such as the edit made again. */
export type SettlementFollowUp = (tx: UnitOfWorkTx) => void | Promise<void>;

/** Refusals are `DomainError`s: CONFLICT_NOT_FOUND, CONFLICT_CHANGED, PATIENT_HAS_INVOICES and CURSOR_MOVED. */
export interface ConflictStore {
  /** In the order made. */
  flagged(): Promise<FlaggedChange[]>;
  cursor(): Promise<string>;
  /** Whether the plan still fits, before the server is told anything. */
  check(plan: SettlePlan): Promise<void>;
  settle(plan: SettlePlan, followUp: SettlementFollowUp): Promise<void>;
}
