// Stores entries of the server's log of changes in this computer's database, in the same order. This computer's own changes are
// included, so that its data can be restored after a loss. Only the format of an entry is checked, because the server has already
// accepted the change, perhaps under older rules. If an entry can't be applied safely, none of the entries received with it are
// stored.
import {
  EVENT_TYPES,
  type EventTypeRegistry,
  eventTypeInfo,
  type FlagRaised,
  type FlagSettled,
  type SyncedEntry,
  upgradeEntryIfPossible,
} from '@orvane/contracts';
import { isObject, replayPatientEvent } from '@orvane/domain';
import type { z } from 'zod';
import type {
  ChainChoice,
  FinanceStore,
  LabStore,
  MoneyRecord,
  PatientInvoiceStore,
  PatientStore,
  StoredPatientInvoice,
} from '../store/index.ts';
import { FINANCE_AGGREGATES, type FinanceAggregate, isOneOf, LAB_AGGREGATES, NOTED_SNAPSHOTS } from './aggregates.ts';
import { SyncIntegrityError, UpgradeRequiredError } from './errors.ts';
import * as pulled from './pulled-payloads.ts';

/** A record's kind and id, by which it is requested from the lab's server. */
export interface RecordRef {
  aggregateType: string;
  aggregateId: string;
}

type Held = readonly { id: string }[];

/** The store methods for saving a change that was received from the server. They work in the open transaction. */
export interface PulledEntryTargets {
  patients: Pick<PatientStore, 'findById' | 'save'>;
  patientInvoices: Pick<PatientInvoiceStore, 'savePatientInvoice' | 'addPatientInvoiceEvent'> & {
    findPatientInvoice(id: string): object | null;
    events(patientInvoiceId: string): Held;
  };
  lab: Pick<LabStore, 'saveOrder' | 'addRecord' | 'addPatientInvoiceHandover'> & {
    holdsOrder(id: string): boolean;
    records(labTestId: string): Held;
    patientInvoiceHandovers(patientInvoiceId: string): Held;
    chainChoices(labTestId: string): Held;
    addChainChoice(choice: ChainChoice): void;
  };
  finance: Pick<FinanceStore, 'addEntry' | 'addVoid' | 'addCount' | 'addRemoval' | 'addVendorEntry'> & {
    holds(aggregateType: FinanceAggregate, id: string): boolean;
  };
  /**
   * Whether this computer has unsent changes to this patient's record. If so, the server's changes to the record are ignored. The
   * server's response to the unsent changes will contain the current version.
   */
  hasLocalEntries(patientId: string): boolean;
  /**
   * If the server refused a change to the patient, returns the patient's version before that change. Otherwise returns null.
   * While the patient has unsent changes, the result may be wrong.
   */
  refusedOn(patientId: string): number | null;
  noteSnapshotRevised(name: string, revision: string): void;
  saveFlag(raised: FlagRaised): void;
  /**
   * Marks a flag (a warning about a record) as settled by a user. `permitted` is true if the server checked the user's permission
   * first. It is null if the flag was settled on a lab computer, perhaps offline.
   */
  saveFlagSettlement(id: string, staffId: string | null, settled: FlagSettled, at: string, permitted: boolean | null): void;
  holds(kind: string, id: string): boolean;
  /** Marks a record to be fetched from the server again, with everything that belongs to it. */
  noteWanted(ref: RecordRef): void;
}

export function applyPulledEntries(
  targets: PulledEntryTargets,
  entries: Iterable<SyncedEntry>,
  registry: EventTypeRegistry = EVENT_TYPES,
): void {
  for (const pulledEntry of entries) {
    const entry = readable(pulledEntry, registry);
    if (!entry) continue;
    applyOne(targets, entry);
    // If the parent record is missing, such as a payment's invoice, it is fetched later. The server finds the invoice by the
    // payment's id.
    const parent = parentOf(entry);
    if (parent && !targets.holds(parent.kind, parent.id)) {
      targets.noteWanted({ aggregateType: entry.aggregateType, aggregateId: entry.aggregateId });
    }
  }
}

/**
 * Converts an entry to the current format of its type. For an unknown type, returns null if the entry may be skipped, and
 * otherwise throws.
 */
export function readable(entry: SyncedEntry, registry: EventTypeRegistry = EVENT_TYPES): SyncedEntry | null {
  const info = eventTypeInfo(entry.type, registry);
  if (!info) {
    if (entry.skippable) return null;
    throw new UpgradeRequiredError();
  }
  if (info.aggregateType !== entry.aggregateType) throw unreadable('A pulled change names another aggregate type than its event');
  if (entry.origin === 'computer' && entry.actorId === null) {
    throw unreadable('A pulled change made on a computer names no actor');
  }
  const current = upgradeEntryIfPossible(entry, registry);
  if (current.schemaVersion !== info.version) throw new UpgradeRequiredError();
  return current;
}

const INVOICE_RECORDS: ReadonlySet<string> = new Set([
  'patient-payment',
  'patient-refund',
  'patient-invoice-cancellation',
  'patient-invoice-discount-decision',
  'patient-order',
  'patient-invoice-handover',
]);

/** The record to which an entry belongs, such as a payment's invoice. That record always comes earlier in the server's log. */
export function parentOf(entry: SyncedEntry): { kind: string; id: string } | null {
  const payload = isObject(entry.payload) ? entry.payload : {};
  const parent = (kind: string, id: unknown) => (typeof id === 'string' ? { kind, id } : null);
  if (INVOICE_RECORDS.has(entry.aggregateType)) return parent('patient-invoice', payload.patientInvoiceId);
  switch (entry.aggregateType) {
    case 'lab-test-log':
      return parent('lab-test', payload.labTestId);
    case 'lab-test-chain':
      return parent('lab-test', entry.aggregateId);
    case 'voucher-entry-void':
      return parent('voucher-entry', payload.voucherEntryId);
    case 'flag':
      if (entry.type !== 'FlagRaised') return parent('flag', payload.flagId);
      return parent(typeof payload.aggregateType === 'string' ? payload.aggregateType : 'flag', payload.aggregateId);
    default:
      return null;
  }
}

/** Stores one entry of the lab's log in the store for its kind of record. */
export function applyOne(targets: PulledEntryTargets, entry: SyncedEntry): void {
  const kind = entry.aggregateType;
  if (kind === 'snapshot') applySnapshotRevised(targets, entry);
  else if (kind === 'flag') applyFlagEntry(targets, entry);
  else if (isOneOf(LAB_AGGREGATES, kind)) applyLabEntry(targets, entry);
  else if (kind === 'lab-test-chain') applyChainChoice(targets, entry);
  else if (isOneOf(FINANCE_AGGREGATES, kind)) applyFinanceEntry(targets, entry, kind);
  else if (kind === 'patient') applyPatientEntry(targets, entry);
  else applyInvoicingEntry(targets, entry);
}

function applySnapshotRevised(targets: PulledEntryTargets, entry: SyncedEntry): void {
  const { snapshot, revision } = parsed(pulled.pulledSnapshotRevised, entry);
  if (isOneOf(NOTED_SNAPSHOTS, snapshot)) targets.noteSnapshotRevised(snapshot, revision);
}

/**
 * Applies a change to a patient's details. Throws if the patient's version shows that an earlier change is missing on this
 * computer. Other records have no versions, because they are never changed.
 */
function applyPatientEntry({ patients, hasLocalEntries, refusedOn }: PulledEntryTargets, entry: SyncedEntry): void {
  // This check comes first, because unsent changes raise the patient's version on this computer. That version can't be compared
  // with the server's.
  if (hasLocalEntries(entry.aggregateId)) return;
  const held = patients.findById(entry.aggregateId);
  // Every change made on this computer raises the patient's version here. If the server refused such a change, the version stays
  // too high, and the server's next change looks old. It is applied anyway, since it contains all of the patient's details.
  const refused = refusedOn(entry.aggregateId);
  const version = refused !== null && entry.baseVersion >= refused ? entry.baseVersion : (held?.version ?? 0);
  if (entry.baseVersion + 1 <= version) return;
  if (entry.baseVersion !== version) {
    throw new SyncIntegrityError('SYNC_GAP', 'A pulled change does not follow the local version');
  }
  const before = held && version > 0 ? { ...held, version } : null;
  patients.save(replayPatientEvent(before, { id: entry.aggregateId, labId: entry.labId }, entry));
}

/** Stores an invoice, payment, refund, cancellation or discount decision, unless it is already stored. */
export function applyInvoicingEntry({ patientInvoices }: PulledEntryTargets, entry: SyncedEntry): void {
  if (entry.aggregateType !== 'patient-invoice') {
    const record = moneyRecord(entry);
    const held = patientInvoices.events(record.patientInvoiceId).some(({ id }) => id === record.id);
    if (!held) patientInvoices.addPatientInvoiceEvent(record);
    return;
  }
  const payload = parsed(pulled.pulledPatientInvoicePlaced, entry);
  if (patientInvoices.findPatientInvoice(entry.aggregateId)) return;
  const invoice: StoredPatientInvoice = { ...payload, ...madeBy(entry), placedAt: entry.occurredAt };
  patientInvoices.savePatientInvoice(invoice);
}

function moneyRecord(entry: SyncedEntry): MoneyRecord {
  const made = {
    id: entry.aggregateId,
    staffId: actorOf(entry),
    labComputerId: entry.labComputerId,
    occurredAt: entry.occurredAt,
  };
  switch (entry.aggregateType) {
    case 'patient-payment':
      return { ...parsed(pulled.pulledPatientPaymentTaken, entry), ...made, type: 'PatientPaymentTaken' };
    case 'patient-refund':
      return { ...parsed(pulled.pulledPatientRefundGiven, entry), ...made, type: 'PatientRefundGiven' };
    case 'patient-invoice-cancellation':
      return { ...parsed(pulled.pulledPatientInvoiceCancelled, entry), ...made, type: 'PatientInvoiceCancelled' };
    default:
      return { ...parsed(pulled.pulledPatientInvoiceDiscountDecided, entry), ...made, type: 'PatientInvoiceDiscountDecided' };
  }
}

/**
 * Stores lab orders, test records and handovers in the order of arrival, each only once. The invoice or test to which they belong
 * may be missing on this computer.
 */
export function applyLabEntry({ lab }: PulledEntryTargets, entry: SyncedEntry): void {
  if (entry.aggregateType === 'patient-order') {
    const payload = parsed(pulled.pulledPatientOrderOpened, entry);
    if (!lab.holdsOrder(entry.aggregateId)) lab.saveOrder({ ...payload, ...madeBy(entry), openedAt: entry.occurredAt });
    return;
  }
  const made = { id: entry.aggregateId, staffId: actorOf(entry), occurredAt: entry.occurredAt };
  const isThis = ({ id }: { id: string }) => id === made.id;
  if (entry.aggregateType === 'patient-invoice-handover') {
    const payload = parsed(pulled.pulledPatientInvoiceHandover, entry);
    if (lab.patientInvoiceHandovers(payload.patientInvoiceId).some(isThis)) return;
    lab.addPatientInvoiceHandover({ ...payload, ...made });
    return;
  }
  const payload = parsed(pulled.pulledLabTestLog, entry);
  if (payload.type !== entry.type) throw unreadable('A pulled lab record does not read as its event');
  if (!lab.records(payload.labTestId).some(isThis)) lab.addRecord({ ...payload, ...made });
}

/** If two computers changed a test independently, a user chooses whose changes count. This function stores the choice. */
export function applyChainChoice({ lab }: PulledEntryTargets, entry: SyncedEntry): void {
  const payload = parsed(pulled.pulledLabTestChainChosen, entry);
  if (!sameId(payload.labTestId, entry.aggregateId)) {
    throw unreadable('A pulled chain choice names another test than its aggregate');
  }
  if (lab.chainChoices(payload.labTestId).some(({ id }) => id === entry.id)) return;
  lab.addChainChoice({ ...payload, id: entry.id, staffId: entry.actorId, chosenAt: entry.occurredAt });
}

/**
 * Stores a finance record from the server. The computer that made the record is stored too, because each computer has its own
 * cash drawer.
 */
export function applyFinanceEntry({ finance }: PulledEntryTargets, entry: SyncedEntry, kind: FinanceAggregate): void {
  if (finance.holds(kind, entry.aggregateId)) return;
  const made = { ...madeBy(entry), at: entry.occurredAt };
  switch (kind) {
    case 'voucher-entry':
      finance.addEntry({ ...parsed(pulled.pulledVoucherEntryRecorded, entry), ...made });
      break;
    case 'voucher-entry-void': {
      const { voucherEntryId, ...payload } = parsed(pulled.pulledVoucherEntryVoided, entry);
      finance.addVoid({ ...payload, ...made, target: 'voucher-entry', targetId: voucherEntryId });
      break;
    }
    case 'vendor-entry-void': {
      const { vendorEntryId, ...payload } = parsed(pulled.pulledVendorEntryVoided, entry);
      finance.addVoid({ ...payload, ...made, target: 'vendor-entry', targetId: vendorEntryId });
      break;
    }
    case 'cash-drawer-count':
      finance.addCount({ ...parsed(pulled.pulledCashDrawerCounted, entry), ...made });
      break;
    case 'cash-drawer-removal':
      finance.addRemoval({ ...parsed(pulled.pulledCashDrawerCashRemoved, entry), ...made });
      break;
    case 'vendor-entry':
      finance.addVendorEntry(
        entry.type === 'VendorInvoiceReceived'
          ? { ...parsed(pulled.pulledVendorInvoiceReceived, entry), ...made, type: 'vendor-invoice' }
          : { ...parsed(pulled.pulledVendorOpeningBalanceSet, entry), ...made, type: 'vendor-opening-balance' },
      );
  }
}

/**
 * Stores a flag (a warning about a record), or a user's note that the flag was dealt with. Throws if the payload and
 * `aggregateId` name different flags.
 */
export function applyFlagEntry(targets: PulledEntryTargets, entry: SyncedEntry): void {
  const ofThisFlag = <Payload extends { flagId: string }>(payload: Payload): Payload => {
    if (sameId(payload.flagId, entry.aggregateId)) return payload;
    throw unreadable('A pulled flag change names another flag than its aggregate');
  };
  if (entry.type === 'FlagRaised') targets.saveFlag(ofThisFlag(parsed(pulled.pulledFlagRaised, entry)));
  if (entry.type === 'FlagSettled') {
    const settled = ofThisFlag(parsed(pulled.pulledFlagSettled, entry));
    targets.saveFlagSettlement(entry.id, entry.actorId, settled, entry.occurredAt, entry.origin === 'computer' ? null : true);
  }
}

const madeBy = (entry: SyncedEntry) => ({
  id: entry.aggregateId,
  labId: entry.labId,
  labComputerId: computerOf(entry),
  staffId: actorOf(entry),
});

export function computerOf({ labComputerId }: SyncedEntry): string {
  if (labComputerId !== null) return labComputerId;
  throw unreadable('A pulled change made on a computer does not name it');
}

/** Returns the user who made a change that was received from the server. Throws if the change names no user. */
export function actorOf({ actorId }: SyncedEntry): string {
  if (actorId !== null) return actorId;
  throw unreadable('A pulled change does not name who made it');
}

export function parsed<Payload>(schema: z.ZodType<Payload>, { payload }: SyncedEntry): Payload {
  const read = schema.safeParse(payload);
  if (read.success) return read.data;
  throw unreadable('A pulled change does not read as its event');
}

const unreadable = (message: string) => new SyncIntegrityError('INVALID_PAYLOAD', message);

const sameId = (a: string, b: string): boolean => a.toLowerCase() === b.toLowerCase();
