// Finds the rules that a new record breaks. Two offline computers may have saved records that contradict each other.
import { chainViews, type MoneyRecord, readFlagArea, stateOf, testChains } from '@orvane/application';
import type { ChangeEntry, FlagDetail } from '@orvane/contracts';
import {
  canSettleFlag,
  checkCancel,
  checkPatientPayment,
  checkPatientRefund,
  DomainError,
  hasPermission,
  type PatientInvoiceMoneyState,
} from '@orvane/domain';
import { recordsOf } from '../books/lab-books.ts';
import type { InvoiceRecords, Records, TestRecords } from '../books/records.ts';
import { expectedCashAt } from '../drawers/drawers.ts';
import type { Lab } from '../lab.ts';
import { parentIdOf } from '../log.ts';
import { permissionsOf } from '../people.ts';

interface Fault {
  code: string;
  detail?: FlagDetail;
}

export function findBrokenRules(lab: Lab, entry: ChangeEntry): Fault[] {
  if (entry.aggregateType === 'patient') return [];
  const records = recordsOf(lab);
  return [...actorFaults(lab, records, entry), ...recordFaults(records, entry)];
}

function actorFaults(lab: Lab, records: Records, entry: ChangeEntry): Fault[] {
  const actor = lab.company.people.find(person => person.id === entry.actorId);
  if (!actor) return [];
  const detail: FlagDetail = entry.type === 'FlagSettled' ? { settlementId: entry.id } : {};
  if (actor.deactivatedAt) return [{ code: 'ACTOR_DEACTIVATED', detail }];
  return mayDo(records, entry, permissionsOf(lab.setup, actor)) ? [] : [{ code: 'ACTOR_NOT_PERMITTED', detail }];
}

/**
 * Checks whether the user may settle a flag (a warning about a record) or void a vendor's record. The server checks this, because
 * the user's computer may not have the flag or record.
 */
function mayDo({ flags, vendorEntries }: Records, entry: ChangeEntry, permissions: string[]): boolean {
  if (entry.type === 'FlagSettled') {
    const settled = flags.get(entry.aggregateId);
    return !settled || canSettleFlag(permissions, readFlagArea(settled.raised.area));
  }
  if (entry.type === 'VendorEntryVoided') {
    const voided = vendorEntries.find(({ id }) => id === parentIdOf(entry));
    return voided?.type !== 'vendor-opening-balance' || hasPermission(permissions, 'lab-settings.manage');
  }
  return true;
}

function recordFaults(records: Records, entry: ChangeEntry): Fault[] {
  const parentId = parentIdOf(entry) ?? '';
  switch (entry.aggregateType) {
    case 'patient-payment':
    case 'patient-refund':
    case 'patient-invoice-cancellation':
      return moneyFaults(records.invoices.get(parentId), entry.aggregateId);
    case 'voucher-entry-void':
    case 'vendor-entry-void':
      return records.voids.get(parentId)?.[0]?.id === entry.aggregateId ? [] : [{ code: 'ALREADY_VOIDED' }];
    case 'cash-drawer-count':
      return countFaults(records, entry.aggregateId);
    case 'lab-test-log':
      return chainFaults(records.tests.get(parentId), entry.aggregateId);
    default:
      return [];
  }
}

/**
 * Returns the rules that a payment, refund or cancellation breaks, such as a refund of more than was paid. Only records that
 * reached the server earlier are taken into account.
 */
function moneyFaults(invoice: InvoiceRecords | undefined, id: string): Fault[] {
  const place = invoice?.money.findIndex(record => record.id === id) ?? -1;
  const record = invoice?.money[place];
  if (!invoice || !record) return [];
  const state = stateOf(invoice.placed, invoice.money.slice(0, place));
  try {
    checkMoney(state, record);
    return [];
  } catch (error) {
    if (error instanceof DomainError) return [{ code: error.code, detail: overBy(error.code, state, record) }];
    throw error;
  }
}

function checkMoney(state: PatientInvoiceMoneyState, record: MoneyRecord): void {
  if (record.type === 'PatientPaymentTaken') checkPatientPayment(state, record.amountPaise);
  // The refund limit is null, because the user's computer has already checked it.
  else if (record.type === 'PatientRefundGiven') checkPatientRefund(state, record.amountPaise, null);
  else if (record.type === 'PatientInvoiceCancelled') checkCancel(state, record.reason);
}

function overBy(code: string, state: PatientInvoiceMoneyState, record: MoneyRecord): FlagDetail {
  if (!('amountPaise' in record)) return {};
  if (code === 'PATIENT_PAYMENT_EXCEEDS_BALANCE') return { overPaise: record.amountPaise - state.balanceDuePaise };
  if (code === 'PATIENT_REFUND_EXCEEDS_PAID') {
    return { overPaise: record.amountPaise - Math.max(0, state.paidPaise - state.refundedPaise) };
  }
  return {};
}

function countFaults(records: Records, id: string): Fault[] {
  const count = records.counts.find(one => one.id === id);
  const serverPaise = count && expectedCashAt(records, count);
  if (!count || serverPaise === undefined || serverPaise === count.expectedPaise) return [];
  return [{ code: 'EXPECTED_MISMATCH', detail: { statedPaise: count.expectedPaise, serverPaise } }];
}

/**
 * Checks whether two computers worked on the same test without knowing of each other's records. If so, two records follow the
 * same earlier record, or both claim to be the test's first.
 */
function chainFaults(test: TestRecords | undefined, id: string): Fault[] {
  const { log = [], choices = [] } = test ?? {};
  const place = log.findIndex(record => record.id === id);
  const record = log[place];
  if (!record || !('after' in record)) return [];
  const isFork = log.slice(0, place).some(earlier => 'after' in earlier && earlier.after === record.after);
  const chains = testChains(log, choices);
  if (!isFork || !chains.split) return [];
  const releasedChains = chainViews(log, chains.chains).filter(({ released }) => released).length;
  return [{ code: 'LAB_TWO_CHAINS', detail: { releasedChains } }];
}
