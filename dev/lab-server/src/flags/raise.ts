// Raises flags, which are warnings that a record breaks a rule. Such a record is still stored, since it describes what really
// happened.
import { randomUUID } from 'node:crypto';
import type { ChangeEntry, FlagDetail, FlagRaised } from '@orvane/contracts';
import type { FlagArea } from '@orvane/domain';
import { recordsOf } from '../books/lab-books.ts';
import type { Lab } from '../lab.ts';
import { findBrokenRules } from './faults.ts';

type Aggregate = Exclude<ChangeEntry['aggregateType'], 'patient' | 'flag'>;

/** The area of the lab to which each kind of record belongs. The area decides which users see warnings about a record. */
const AREAS: Record<Aggregate, FlagArea> = {
  'patient-invoice': 'invoice',
  'patient-payment': 'money',
  'patient-refund': 'money',
  'patient-invoice-cancellation': 'money',
  'patient-invoice-discount-decision': 'money',
  'patient-order': 'lab',
  'lab-test-log': 'lab',
  'patient-invoice-handover': 'lab',
  'voucher-entry': 'finance',
  'voucher-entry-void': 'finance',
  'vendor-entry': 'finance',
  'vendor-entry-void': 'finance',
  'cash-drawer-count': 'cash',
  'cash-drawer-removal': 'cash',
};

export function raiseFlags(lab: Lab, unitId: string, stored: readonly ChangeEntry[]): void {
  for (const entry of stored) {
    for (const { code, detail = {} } of findBrokenRules(lab, entry)) raiseFlag(lab, entry, { code, detail, unitId });
  }
}

/** Raises one flag. Automated tests also call this to raise flags with unknown codes, as a newer server might. */
export function raiseFlag(
  lab: Lab,
  { aggregateType, aggregateId }: Pick<ChangeEntry, 'aggregateType' | 'aggregateId'>,
  { code, detail, unitId = null }: { code: string; detail: FlagDetail; unitId?: string | null },
): void {
  const flagId = randomUUID();
  const area = areaOf(lab, aggregateType, aggregateId);
  const payload: FlagRaised = { flagId, code, area, aggregateType, aggregateId, unitId, detail, raisedAt: lab.now() };
  lab.commit([lab.entry({ aggregateType: 'flag', aggregateId: flagId, type: 'FlagRaised', payload })]);
}

/**
 * Returns the area of a new flag (a warning that a record breaks a rule), such as "money" or "lab". The area decides who may see
 * the flag. If the record is itself a flag, the new flag gets the same area.
 */
function areaOf(lab: Lab, aggregateType: ChangeEntry['aggregateType'], aggregateId: string): string {
  if (aggregateType !== 'flag' && aggregateType !== 'patient') return AREAS[aggregateType];
  return recordsOf(lab).flags.get(aggregateId)?.raised.area ?? 'sync';
}
