// All records of a lab's log, grouped by the invoice, test or other record that they belong to.
import {
  applyOne,
  type ChainChoice,
  type FinanceVoid,
  type LabOrder,
  type LabTestRecord,
  type MoneyRecord,
  type OrderTest,
  type PulledEntryTargets,
  type StoredCashDrawerCount,
  type StoredCashDrawerRemoval,
  type StoredPatientInvoice,
  type StoredVendorEntry,
  type StoredVoucherEntry,
} from '@orvane/application';
import type {
  ClientOpeningBalanceRequest,
  ClientPaymentRequest,
  ClosedMonth,
  FlagRaised,
  FlagSettled,
  SyncedEntry,
} from '@orvane/contracts';
import type { PatientState } from '@orvane/domain';

/** A record's position in the server's log, and the time when the server received the record. */
export interface Taken {
  position: number;
  receivedAt: string;
}

export interface TestRecords {
  test: OrderTest;
  log: LabTestRecord[];
  choices: ChainChoice[];
}

/** An invoice with all later records about it, in the order in which the server received them. */
export interface InvoiceRecords {
  placed: StoredPatientInvoice;
  money: MoneyRecord[];
  tests: TestRecords[];
}

export interface FlagRecords {
  raised: FlagRaised;
  settlements: { id: string; staffId: string | null; note: string; at: string }[];
}

interface Written {
  recordedBy: string;
  recordedAt: string;
}

type ClientPayment = ClientPaymentRequest & Written & { clientId: string };
type ClientOpening = ClientOpeningBalanceRequest & Written & { clientId: string };

/**
 * The log entries that only the server writes: clients' payments and opening balances, and closed months. The lab's computers
 * don't store them.
 */
export interface ServerPayloads {
  ClientPaymentRecorded: Omit<ClientPayment, keyof Written>;
  ClientOpeningBalanceSet: Omit<ClientOpening, keyof Written>;
  ClientOpeningBalanceVoided: { openingId: string; reason: string; labBusinessDay: string };
  MonthClosed: Pick<ClosedMonth, 'month' | 'resultPaise'>;
}

type OpeningVoid = ServerPayloads['ClientOpeningBalanceVoided'] & { id: string };

/**
 * The closing of a month. Records that reach the server later don't change the closed month or earlier months. They are booked on
 * the day when they arrive.
 */
export type Closing = ServerPayloads['MonthClosed'] & { position: number; closedAt: string; closedBy: string };

const isWritten = <Type extends keyof ServerPayloads>(
  entry: SyncedEntry,
  type: Type,
): entry is SyncedEntry & { payload: ServerPayloads[Type] } => entry.type === type;

export class Records {
  readonly patients = new Map<string, PatientState>();
  readonly invoices = new Map<string, InvoiceRecords>();
  readonly tests = new Map<string, TestRecords>();
  readonly entries: StoredVoucherEntry[] = [];
  readonly counts: StoredCashDrawerCount[] = [];
  readonly removals: StoredCashDrawerRemoval[] = [];
  readonly vendorEntries: StoredVendorEntry[] = [];
  /** The entries that cancel a record, by the id of the cancelled record. There are several if two computers cancelled it. */
  readonly voids = new Map<string, FinanceVoid[]>();
  readonly flags = new Map<string, FlagRecords>();
  readonly clientPayments: ClientPayment[] = [];
  readonly clientOpenings: ClientOpening[] = [];
  readonly openingVoids = new Map<string, OpeningVoid>();
  /** The closed months, oldest first. */
  readonly closings: Closing[] = [];
  /** The position of the last entry read from the server's log. */
  position = 0;
  readonly #taken = new Map<string, Taken>();
  readonly #targets = this.#makeTargets();

  add(entry: SyncedEntry): void {
    const { aggregateId, receivedAt } = entry;
    const position = Number(entry.serverSeq);
    this.position = position;
    // A record may have several entries in the server's log. The first one tells when the server received the record.
    if (!this.#taken.has(aggregateId)) this.#taken.set(aggregateId, { position, receivedAt });
    const written = { recordedBy: entry.actorId ?? '', recordedAt: entry.occurredAt };
    if (isWritten(entry, 'ClientPaymentRecorded')) this.clientPayments.push({ ...entry.payload, ...written });
    else if (isWritten(entry, 'ClientOpeningBalanceSet')) this.clientOpenings.push({ ...entry.payload, ...written });
    else if (isWritten(entry, 'ClientOpeningBalanceVoided')) {
      this.openingVoids.set(entry.payload.openingId, { ...entry.payload, id: aggregateId });
    } else if (isWritten(entry, 'MonthClosed')) {
      this.closings.push({ ...entry.payload, position, closedAt: receivedAt, closedBy: written.recordedBy });
    } else if (entry.aggregateType !== 'test-source-rate') applyOne(this.#targets, entry);
  }

  /**
   * Returns the time at which the server received a record, and the record's position in the server's log. A record that isn't in
   * the log counts as older than all others.
   */
  takenOf(id: string): Taken {
    return this.#taken.get(id) ?? { position: 0, receivedAt: new Date(0).toISOString() };
  }

  #saveOrder({ patientInvoiceId, tests }: LabOrder): void {
    for (const test of tests) {
      const records: TestRecords = { test, log: [], choices: [] };
      this.tests.set(test.id, records);
      this.invoices.get(patientInvoiceId)?.tests.push(records);
    }
  }

  /**
   * Functions that store the records of the server's log. The log has no duplicates, so the functions that look for duplicates
   * always return an empty result. Only `patients.findById` returns a stored record, because patients can change.
   */
  #makeTargets(): PulledEntryTargets {
    const none = () => [];
    return {
      patients: {
        findById: id => this.patients.get(id) ?? null,
        save: patient => void this.patients.set(patient.id, patient),
      },
      patientInvoices: {
        findPatientInvoice: () => null,
        savePatientInvoice: placed => void this.invoices.set(placed.id, { placed, money: [], tests: [] }),
        events: none,
        addPatientInvoiceEvent: record => void this.invoices.get(record.patientInvoiceId)?.money.push(record),
      },
      lab: {
        holdsOrder: () => false,
        saveOrder: order => this.#saveOrder(order),
        records: none,
        addRecord: record => void this.tests.get(record.labTestId)?.log.push(record),
        chainChoices: none,
        addChainChoice: choice => void this.tests.get(choice.labTestId)?.choices.push(choice),
        patientInvoiceHandovers: none,
        addPatientInvoiceHandover: () => {},
      },
      finance: {
        holds: () => false,
        addEntry: entry => void this.entries.push(entry),
        addCount: count => void this.counts.push(count),
        addRemoval: removal => void this.removals.push(removal),
        addVendorEntry: entry => void this.vendorEntries.push(entry),
        addVoid: record => void this.voids.set(record.targetId, [...(this.voids.get(record.targetId) ?? []), record]),
      },
      saveFlag: (raised: FlagRaised) => void this.flags.set(raised.flagId, { raised, settlements: [] }),
      saveFlagSettlement: (id, staffId, { flagId, note }: FlagSettled, at) =>
        void this.flags.get(flagId)?.settlements.push({ id, staffId, note, at }),
      hasLocalEntries: () => false,
      refusedOn: () => null,
      noteSnapshotRevised: () => {},
      holds: () => true,
      noteWanted: () => {},
    };
  }
}
