// Describes, for display, changes that the server refused or that conflict with another computer's change. Users can decide what
// to do with changes to a patient's details. Changes to other records are only shown.
import type { ChangeEntry } from '@orvane/contracts';
import { hasAnyPermission, isObject, type PatientDetails, type PatientState, type Permission } from '@orvane/domain';
import { FINANCE_AGGREGATES, isOneOf, LAB_AGGREGATES } from './aggregates.ts';
import { type FlaggedChange, HELD_BY_REFUSED, HELD_BY_UNIT, NOT_ADOPTED } from './conflict-store.ts';

interface ItemBase {
  /** The id of the change's outbox entry. */
  id: string;
  kind: 'conflict' | 'refused';
  author: string;
  occurredAt: string;
}

export interface PatientChangeItem extends ItemBase {
  patientName: string;
  mine: PatientDetails;
  /** The server's version of the patient, stored when the conflict was found. */
  current: PatientState | null;
  /** Explains to the user why the server refused the change. */
  reason: string | null;
  /** True if an earlier change to the same patient must be resolved before this one. */
  waiting: boolean;
  /** True if the change registers the patient. In this case, the server may not have the patient's data yet. */
  isRegistration: boolean;
  /**
   * True while an earlier change to the patient hasn't been sent to the server. Users can resolve a refused or conflicting change
   * only after the earlier ones are sent.
   */
  syncing: boolean;
  laterChanges: number;
  /**
   * True if the patient has invoices on this computer. The patient must not be removed then, because the invoices need a patient.
   */
  hasInvoices: boolean;
}

interface RefusedRecord {
  /**
   * The kind of the refused record, such as "patient-payment". For a step of a lab test, the type of the step, such as
   * "LabTestReleased".
   */
  refused: string;
  reasonCode: string | null;
}

export type RecordItem = ItemBase &
  (
    | { invoicing: RefusedRecord & { patientInvoiceNumber: string | null; amountPaise: number | null } }
    | {
        lab: RefusedRecord & {
          labTestId: string | null;
          patientInvoiceNumber: string | null;
          results: unknown[] | null;
          remark: string | null;
        };
      }
    | { flag: { label: string; flagId: string; reasonCode: string | null } }
    | { finance: RefusedRecord & { amountPaise: number | null; labBusinessDay: string | null } }
  );

export type ConflictItem = PatientChangeItem | RecordItem;

type Kind = 'patient' | 'invoicing' | 'lab' | 'flag' | 'finance';

const INVOICING_AGGREGATES = [
  'patient-invoice',
  'patient-payment',
  'patient-refund',
  'patient-invoice-cancellation',
  'patient-invoice-discount-decision',
] as const;

function kindOf({ aggregateType }: ChangeEntry): Kind | null {
  if (aggregateType === 'patient' || aggregateType === 'flag') return aggregateType;
  if (isOneOf(INVOICING_AGGREGATES, aggregateType)) return 'invoicing';
  if (isOneOf(LAB_AGGREGATES, aggregateType)) return 'lab';
  return isOneOf(FINANCE_AGGREGATES, aggregateType) ? 'finance' : null;
}

/**
 * Which permissions let users see and resolve their own refused or conflicting changes, by kind of record. One of the listed
 * permissions is enough. Flags (warnings about records) need no permission.
 */
const OWN_CHANGES: Record<Exclude<Kind, 'flag'>, readonly Permission[]> = {
  patient: ['patients.write'],
  invoicing: ['patient-invoices.manage', 'patient-payments.manage'],
  lab: [
    'lab-test-results.enter',
    'lab-test-results.approve',
    'lab-test-samples.manage',
    'patient-invoices.track',
    'patient-invoice-reports.print',
  ],
  finance: ['voucher-entries.manage', 'cash-drawers.count', 'cash-drawers.remove'],
};

export function maySettleConflict(entry: ChangeEntry, actorId: string, permissions: readonly string[]): boolean {
  if (hasAnyPermission(permissions, ['sync-conflicts.resolve'])) return true;
  const kind = kindOf(entry);
  if (kind === null || entry.actorId !== actorId) return false;
  return kind === 'flag' || hasAnyPermission(permissions, OWN_CHANGES[kind]);
}

export const REASONS: ReadonlyMap<string, string> = new Map([
  ['ACTOR_NOT_PERMITTED', 'The person who made this change no longer has permission to make it.'],
  ['ACTOR_DEACTIVATED', 'The person who made this change had been deactivated.'],
  ['ACTOR_UNKNOWN', 'The server does not know the person who made this change.'],
  [HELD_BY_REFUSED, 'This change was held back because an earlier change to this patient was refused.'],
  [HELD_BY_UNIT, 'This change was held back with another change saved at the same time, which is waiting to be settled.'],
  [NOT_ADOPTED, 'This change was held back because the server sent no usable version of this patient.'],
]);

/** Returns the reason only if it is an error code. Any other text from the server could contain patient data. */
const codeOf = (reason: string | null): string | null =>
  reason !== null && /^[A-Z][A-Z0-9_]{0,63}$/.test(reason) ? reason : null;

const textOrNull = (value: unknown): string | null => (typeof value === 'string' ? value : null);
const numberOrNull = (value: unknown): number | null => (typeof value === 'number' ? value : null);

/** The patient's details as the user entered them. They were validated when the change was made. */
export const typedPatientDetails = ({ payload }: ChangeEntry): PatientDetails => payload as PatientDetails;

/** Whether a change registers a new patient. The server may not have this patient's data yet. */
export const isFirstRegistration = ({ type, baseVersion }: ChangeEntry): boolean =>
  type === 'PatientRegistered' && baseVersion === 0;

/** Prepares a refused or conflicting change for display. Returns null for kinds of record that are never shown. */
export function describeConflict(change: FlaggedChange, waiting: boolean): ConflictItem | null {
  const { id, entry, status, authorName, reason, patientInvoiceNumber } = change;
  const item: ItemBase = {
    id,
    kind: status === 'conflicted' ? 'conflict' : 'refused',
    author: authorName,
    occurredAt: entry.occurredAt,
  };
  const payload = isObject(entry.payload) ? entry.payload : {};
  const refused = { refused: entry.aggregateType as string, reasonCode: codeOf(reason) };
  switch (kindOf(entry)) {
    case 'patient':
      return {
        ...item,
        patientName: change.savedCurrent?.name ?? typedPatientDetails(entry).name,
        mine: typedPatientDetails(entry),
        current: change.savedCurrent,
        reason: reason === null ? null : (REASONS.get(reason) ?? 'The server refused this change.'),
        waiting,
        isRegistration: isFirstRegistration(entry),
        syncing: change.pendingAhead,
        laterChanges: change.behindIds.length,
        hasInvoices: change.hasInvoices,
      };
    case 'invoicing': {
      const ownNumber = entry.aggregateType === 'patient-invoice' ? textOrNull(payload.number) : null;
      const amountPaise = numberOrNull(payload.amountPaise);
      return { ...item, invoicing: { ...refused, patientInvoiceNumber: ownNumber ?? patientInvoiceNumber, amountPaise } };
    }
    case 'lab':
      return {
        ...item,
        lab: {
          ...refused,
          refused: entry.aggregateType === 'lab-test-log' ? entry.type : entry.aggregateType,
          labTestId: textOrNull(payload.labTestId),
          patientInvoiceNumber,
          results: Array.isArray(payload.results) ? payload.results : null,
          remark: textOrNull(payload.remark),
        },
      };
    case 'flag':
      return { ...item, flag: { label: 'A flag settlement', flagId: entry.aggregateId, reasonCode: refused.reasonCode } };
    case 'finance': {
      const { amountPaise, labBusinessDay } = payload;
      return {
        ...item,
        finance: { ...refused, amountPaise: numberOrNull(amountPaise), labBusinessDay: textOrNull(labBusinessDay) },
      };
    }
    case null:
      return null;
  }
}
