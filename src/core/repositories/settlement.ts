// Reads the changes that the server refused or that are in conflict, and applies a user's decision about one of them.
import {
  type FlaggedChange,
  parsePatientState,
  type SettlementFollowUp,
  type SettlePlan,
  type UnitOfWorkTx,
} from '@orvane/application';
import { type ChangeEntry, upgradeEntryIfPossible } from '@orvane/contracts';
import { DomainError, type PatientState } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { addAuditEvent } from './audit-outbox.ts';
import { releaseHeldUnits } from './outbox-holds.ts';
import {
  allRows,
  blocksDependentChanges,
  dropUnitIfEmpty,
  find,
  forget,
  isPending,
  type OutboxRow,
  rowsBehind,
  setStatus,
  storeServerVersionOfConflict,
  waitsForRefusedChange,
} from './outbox-rows.ts';
import { prepareOnce } from './sql.ts';

export const UNKNOWN_AUTHOR = 'Someone not on this computer’s staff list';

interface FlaggedRow {
  seq: number;
  entry: string;
  status: FlaggedChange['status'];
  reason: string | null;
  currentState: string | null;
  authorName: string | null;
  patientInvoiceNumber: string | null;
}

const FLAGGED = `
  SELECT seq, outbox.entry, status, reason, sync_conflict.current_state AS currentState, directory_staff.name AS authorName,
    iif(json_extract(outbox.entry, '$.aggregateType') = 'patient', NULL, (
      SELECT number FROM patient_invoice WHERE id = coalesce(
        json_extract(outbox.entry, '$.payload.patientInvoiceId'),
        (SELECT patient_invoice_id FROM patient_order JOIN lab_test ON lab_test.order_id = patient_order.id
         WHERE lab_test.id = json_extract(outbox.entry, '$.payload.labTestId'))))) AS patientInvoiceNumber
  FROM outbox
  LEFT JOIN sync_conflict ON sync_conflict.id = json_extract(outbox.entry, '$.id')
  LEFT JOIN directory_staff ON directory_staff.id = json_extract(outbox.entry, '$.actorId')
  WHERE status IN ('conflicted', 'refused') ORDER BY seq`;

const hasInvoices = (db: Database, patientId: string): boolean =>
  prepareOnce<[string]>(db, 'SELECT 1 FROM patient_invoice WHERE patient_id = ? LIMIT 1').get(patientId) !== undefined;

export function listRefusedOrConflictedChanges(db: Database): FlaggedChange[] {
  const found = prepareOnce<[], FlaggedRow>(db, FLAGGED).all();
  if (found.length === 0) return [];
  const ofRecord = Map.groupBy(allRows(db), row => row.aggregateId);
  return found.map(({ seq, currentState, authorName, ...row }) => {
    const written: ChangeEntry = JSON.parse(row.entry);
    const entry = upgradeEntryIfPossible(written);
    const others = ofRecord.get(entry.aggregateId) ?? [];
    const behind = others.filter(other => other.seq > seq);
    return {
      ...row,
      id: entry.id,
      entry,
      savedCurrent: parsePatientState(JSON.parse(currentState ?? 'null'), { id: entry.aggregateId, labId: entry.labId }),
      authorName: authorName ?? UNKNOWN_AUTHOR,
      pendingBehind: behind.some(isPending),
      behindIds: behind.map(({ id }) => id),
      pendingAhead: others.some(other => other.seq < seq && isPending(other)),
      hasInvoices: hasInvoices(db, entry.aggregateId),
    };
  });
}

type Refusal = 'CONFLICT_NOT_FOUND' | 'CONFLICT_CHANGED' | 'PATIENT_HAS_INVOICES' | 'CURSOR_MOVED';
const refuse = (code: Refusal) => new DomainError(code, code);

/**
 * Throws if a user's decision about a refused or conflicting change can't be applied any more, for example because newer data has
 * arrived.
 */
export function validate(
  db: Database,
  plan: SettlePlan,
  tx: UnitOfWorkTx,
  cursor: string,
): { row: OutboxRow; behind: OutboxRow[] } {
  const row = find(db, plan.id);
  if (!row || isPending(row)) throw refuse('CONFLICT_NOT_FOUND');
  const behind = rowsBehind(db, row);
  const asExpected = behind.length === plan.expectedBehind.length && behind.every(({ id }, at) => id === plan.expectedBehind[at]);
  if (!asExpected) throw refuse('CONFLICT_CHANGED');
  // If the server never saved the patient, discarding the change deletes the patient here. This is refused if the patient has
  // invoices, because their results would belong to nobody.
  if (!plan.adopted && !plan.keepBehindOn && hasInvoices(db, row.aggregateId)) throw refuse('PATIENT_HAS_INVOICES');
  if (!plan.adopted || [row, ...behind].some(one => isPending(one) || blocksDependentChanges(one))) {
    // While the patient has unsent changes, newer versions from the server may be skipped. So the stored version may be out of
    // date. The user's decision (`plan`) is refused if anything has arrived from the server since the decision was prepared.
    if (cursor !== plan.cursor) throw refuse('CURSOR_MOVED');
  } else {
    const held = tx.patients.findById(row.aggregateId);
    if (held && held.version > plan.adopted.version) throw refuse('CONFLICT_CHANGED');
  }
  return { row, behind };
}

export async function resolveUnsentPatientChange(
  db: Database,
  plan: SettlePlan,
  tx: UnitOfWorkTx,
  cursor: string,
  followUp: SettlementFollowUp,
  at: string,
): Promise<void> {
  const { row, behind } = validate(db, plan, tx, cursor);
  const lastSeq = newestSeq(db);
  for (const event of plan.audit) addAuditEvent(db, event);

  const base = plan.adopted ?? plan.keepBehindOn ?? null;
  if (base) {
    for (const later of behind) conflictWith(db, later, base, at);
    forget(db, row);
    if (plan.adopted) tx.patients.save(plan.adopted);
  } else {
    for (const gone of [row, ...behind]) forget(db, gone);
    prepareOnce<[string]>(db, 'DELETE FROM patient WHERE id = ?').run(row.aggregateId);
  }

  await followUp(tx);
  joinUnit(db, row.unitId, lastSeq);
  releaseHeldUnits(db, at);
  if (plan.keepBehindOn) takePlaceOf(db, row);
}

/**
 * Marks the change `later` as conflicting with `base`, so that the user must decide about it. Called after the user has decided
 * about an earlier refused or conflicting change of the same patient. `base` is the server's version of the patient, or the new
 * registration if the server has none.
 */
function conflictWith(db: Database, later: OutboxRow, base: PatientState, at: string): void {
  storeServerVersionOfConflict(db, later, JSON.stringify(base), at);
  prepareOnce<[string, string]>(db, 'UPDATE sync_conflict SET current_state = ? WHERE id = ?').run(
    JSON.stringify(base),
    later.id,
  );
  setStatus(db, later, 'conflicted', later.status === 'refused' && !waitsForRefusedChange(later) ? later.reason : null);
}

const newestSeq = (db: Database): number =>
  prepareOnce<[], { seq: number | null }>(db, 'SELECT max(seq) AS seq FROM outbox').get()?.seq ?? 0;

/**
 * Resolving a conflict can create new changes. This function adds them to the unit of the change that had the conflict. A unit is
 * a group of changes that are sent together.
 */
function joinUnit(db: Database, unitId: string | null, afterSeq: number): void {
  if (unitId === null || !prepareOnce<[string]>(db, 'SELECT 1 FROM outbox_unit WHERE id = ?').get(unitId)) return;
  const written = prepareOnce<[number], { unitId: string | null }>(
    db,
    'SELECT DISTINCT unit_id AS unitId FROM outbox WHERE seq > ?',
  ).all(afterSeq);
  prepareOnce<[string, number]>(db, 'UPDATE outbox SET unit_id = ? WHERE seq > ?').run(unitId, afterSeq);
  for (const first of written) dropUnitIfEmpty(db, first.unitId);
}

/**
 * Moves the patient's new registration to the place of the refused one in the outbox, so that it is sent before the patient's
 * later changes.
 */
function takePlaceOf(db: Database, settled: OutboxRow): void {
  prepareOnce<[{ seq: number; aggregateId: string }]>(
    db,
    `UPDATE outbox SET seq = :seq
     WHERE seq = (SELECT max(seq) FROM outbox) AND json_extract(entry, '$.aggregateId') = :aggregateId`,
  ).run(settled);
}
