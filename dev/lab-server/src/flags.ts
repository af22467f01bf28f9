// What the lab keeps although it broke a rule, with a flag for a person to look at: it happened, whether it should have or not.
import { randomUUID } from 'node:crypto';
import type {
  ChangeEntry,
  FlagDetail,
  FlagRaised,
  PatientInvoicePlaced,
  PatientPaymentTaken,
  SyncedEntry,
} from '@orvane/contracts';
import { type FlagArea, type MoneyEvent, patientInvoiceState } from '@orvane/domain';
import type { Lab } from './lab.ts';

/**
 * The two excluded types need no fixed area: a patient entry gets no flags, and a flag takes its
 * area from the flag it belongs to. Any other type must have a line in AREAS, or the code doesn't
 * compile.
 */
type Aggregate = Exclude<ChangeEntry['aggregateType'], 'patient' | 'flag'>;

/** Who looks after each kind of record. */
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

interface Fault {
  code: string;
  detail?: FlagDetail;
}

/** Raises the flags on entries that were just stored. */
export function raiseFlags(lab: Lab, unitId: string, stored: readonly ChangeEntry[]): void {
  // The entries must already be in the log, because faultsOf looks up each one's place there to
  // tell what came before it. One entry can get several flags, each with an id of its own.
  for (const entry of stored) {
    for (const { code, detail = {} } of faultsOf(lab, entry)) {
      const flagId = randomUUID();
      const { aggregateType, aggregateId } = entry;
      const payload: FlagRaised = {
        flagId,
        code,
        area: areaOf(lab, entry),
        aggregateType,
        aggregateId,
        unitId,
        detail,
        raisedAt: lab.now(),
      };
      lab.commit([lab.entry({ aggregateType: 'flag', aggregateId: flagId, type: 'FlagRaised', payload })]);
    }
  }
}

function faultsOf(lab: Lab, entry: ChangeEntry): Fault[] {
  if (entry.aggregateType === 'patient') return [];
  const faults: Fault[] = [];
  // An entry whose actor isn't among the lab's people passes this check without a fault.
  if (lab.company.people.find(({ id }) => id === entry.actorId)?.deactivatedAt) {
    // The flag on a settlement points to the first flag, which may have several settlements. The
    // detail tells which of them is meant.
    const detail: FlagDetail = entry.type === 'FlagSettled' ? { settlementId: entry.id } : {};
    faults.push({ code: 'ACTOR_DEACTIVATED', detail });
  }
  const group = lab.log.group(entry.aggregateId);
  // Cuts the group off just before this entry, so an entry is judged by what was stored before it
  // and not by what followed.
  const earlier = group.slice(
    0,
    group.findIndex(({ id }) => id === entry.id),
  );
  const isRepeated = earlier.some(({ type }) => type === entry.type);
  const isCancelled = earlier.some(({ type }) => type === 'PatientInvoiceCancelled');
  if (entry.type === 'PatientPaymentTaken') {
    // With 15,000 still due, a payment of 20,000 is 5,000 over. An exact or smaller payment gives
    // zero or less, and no flag.
    const overPaise = (entry.payload as PatientPaymentTaken).amountPaise - balanceDue(earlier);
    // A payment on a cancelled invoice gets this one flag, whatever the amount.
    if (isCancelled) faults.push({ code: 'PATIENT_INVOICE_CANCELLED' });
    else if (overPaise > 0) faults.push({ code: 'PATIENT_PAYMENT_EXCEEDS_BALANCE', detail: { overPaise } });
  }
  if (entry.type === 'PatientInvoiceCancelled' && isRepeated) faults.push({ code: 'ALREADY_CANCELLED' });
  if (entry.type === 'VoucherEntryVoided' && isRepeated) faults.push({ code: 'ALREADY_VOIDED' });
  return faults;
}

/** A flag on how a flag was settled is looked after by whoever looks after the first one. */
function areaOf(lab: Lab, { aggregateType, aggregateId }: ChangeEntry): string {
  if (aggregateType !== 'flag' && aggregateType !== 'patient') return AREAS[aggregateType];
  const raised = lab.log.group(aggregateId).find(entry => entry.type === 'FlagRaised' && entry.aggregateId === aggregateId);
  // Falls back to "sync" if the first flag isn't in the log.
  return raised ? (raised.payload as FlagRaised).area : 'sync';
}

function balanceDue(group: readonly SyncedEntry[]): number {
  // Without an invoice among the earlier entries nothing is due, so the whole payment counts as
  // excess.
  const placed = group.find(({ type }) => type === 'PatientInvoiceIssued')?.payload as PatientInvoicePlaced | undefined;
  if (!placed) return 0;
  const payments = group.flatMap(({ type, payload }): MoneyEvent[] =>
    type === 'PatientPaymentTaken' ? [{ type, amountPaise: (payload as PatientPaymentTaken).amountPaise }] : [],
  );
  const invoice = { ...placed, totals: placed, withoutDiscountTotalPaise: placed.totalPaise };
  return patientInvoiceState(invoice, payments).balanceDuePaise;
}
