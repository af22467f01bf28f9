// The lab's books (its accounts), from which all financial statements are calculated. They combine the records stored on the
// server with names from the current setup.
import {
  addDoctorName,
  collectionStatementPayments,
  collectionStatementRefunds,
  getInvoiceTotalsAndCancellation,
  type StatementInvoice,
  type StatementRecords,
  type StoredVoucherEntry,
  stateOf,
  testSourceId,
  type VoucherEntry,
} from '@orvane/application';
import type { Vendor } from '@orvane/contracts';
import { calendarDate, namesById, type PatientInvoiceMoneyState } from '@orvane/domain';
import type { Setup } from '../setup.ts';
import type { InvoiceRecords, Records, TestRecords } from './records.ts';
import { TestCosts } from './test-costs.ts';
import { voidOf } from './voids.ts';

/**
 * The parts of the lab's setup that the books read, plus the clock and staff names. Names are
 * looked up here on each reading, so a renamed category or channel also shows its new name on
 * older records.
 */
export interface BookSetup extends Pick<Setup, 'invoicing' | 'sources' | 'testSourceRates' | 'computers'> {
  timeZone: string;
  now: string;
  /** The names of all staff by id, including people who have left. */
  staffNames: ReadonlyMap<string, string>;
}

/** A lab test of an invoice, with what it costs at the machine or outside lab that runs it. */
export interface BookTest {
  records: TestRecords;
  labTestId: string;
  patientInvoiceItemId: string;
  testId: string;
  name: string;
  departmentCode: string;
  departmentName: string;
  /**
   * Worked out from the ordered test together with its log, not read from a stored field.
   */
  sourceId: string;
  /** What the test costs the lab. Null if no cost was set for the invoice's day. */
  costPaise: number | null;
}

export interface BookInvoice extends StatementInvoice {
  /**
   * The same object that the cached `Records` holds, not a copy. Changing it here would change
   * every later reading of the books.
   */
  records: InvoiceRecords;
  /**
   * The state calculated from the invoice and its money records. The single records are in
   * `records.money`.
   */
  money: PatientInvoiceMoneyState;
  tests: BookTest[];
}

export interface Books extends StatementRecords {
  patientInvoices: BookInvoice[];
  records: Records;
  setup: BookSetup;
  costs: TestCosts;
  /** Returns the outside lab with this id. Null if the id belongs to the lab's own equipment. */
  outlabOf: (sourceId: string) => Vendor | null;
  /**
   * The calendar day of `now` in the lab's time zone. At 20:00 UTC, for example, a lab in
   * Asia/Kolkata is already at 01:30 on the next day.
   */
  today: string;
}

export function readBooks(records: Records, setup: BookSetup): Books {
  // The arrow function keeps `records` as `this`. Passing `records.takenOf` by itself would fail,
  // because it reads a private field.
  const costs = new TestCosts(setup.testSourceRates, id => records.takenOf(id));
  const invoices = [...records.invoices.values()];
  // Grouped by invoice, so not sorted by time: a late refund on the first invoice comes before an
  // early payment on the second.
  const money = invoices.flatMap(invoice => invoice.money);
  const nameOf = (id: string) => setup.staffNames.get(id) ?? '';
  return {
    records,
    setup,
    costs,
    outlabOf: outlabReader(setup),
    today: calendarDate(setup.now, setup.timeZone),
    patientInvoices: invoices.map(invoiceReader(records, setup, costs)),
    patientPayments: collectionStatementPayments(money),
    patientRefunds: collectionStatementRefunds(money),
    entries: records.entries.map(entryReader(records, setup)),
    counts: records.counts.map(({ id, labComputerId, at, expectedPaise, countedPaise, reason, staffId, checkedById }) => ({
      id,
      labComputerId,
      at,
      expectedPaise,
      countedPaise,
      reason,
      countedBy: nameOf(staffId),
      checkedBy: checkedById && nameOf(checkedById),
    })),
    removals: records.removals.map(({ id, labComputerId, at, amountPaise, note, staffId }) => ({
      id,
      labComputerId,
      at,
      amountPaise,
      note,
      removedBy: nameOf(staffId),
    })),
  };
}

/**
 * Builds both maps once, so that each later call is a plain lookup. Without a vendor list, the
 * first map is empty and every source gives null.
 */
function outlabReader({ sources, invoicing }: BookSetup): Books['outlabOf'] {
  const vendors = new Map(invoicing.vendors?.map(vendor => [vendor.id, vendor]));
  const outlabs = new Map(sources.map(({ id, vendorId }) => [id, vendors.get(vendorId ?? '') ?? null]));
  // An id that isn't among the sources also gives null, so null doesn't prove that the source
  // exists.
  return sourceId => outlabs.get(sourceId) ?? null;
}

function entryReader(records: Records, { invoicing }: BookSetup) {
  const categories = namesById(invoicing.voucherEntryCategories);
  // `labId` and `staffId` are taken out by name only to keep them out of `...entry`. `at` becomes
  // `recordedAt`, which keeps it apart from the time of a cancellation in `void.at`.
  return ({ labId: _lab, staffId: _staff, at: recordedAt, ...entry }: StoredVoucherEntry): VoucherEntry => {
    // A cancelled entry stays in the list and is only marked through `void`. Whoever adds up
    // entries has to check that field, which is null for entries that still stand.
    const known = voidOf(records, entry.id);
    return {
      ...entry,
      recordedAt,
      categoryName: categories.get(entry.categoryId) ?? '',
      void: known && { reason: known.reason, at: known.at },
    };
  };
}

/**
 * The outer call builds the name maps once, and the returned function then runs for each invoice.
 */
function invoiceReader({ patients }: Records, { invoicing, staffNames }: BookSetup, costs: TestCosts) {
  const channels = namesById(invoicing.patientInvoiceChannels);
  const clients = namesById(invoicing.clients);
  return (records: InvoiceRecords): BookInvoice => {
    const { placed, money } = records;
    // Costs are looked up for the invoice's business day, not for today, so reading the books on a
    // later day doesn't by itself change them.
    const tests = records.tests.map(test => readTest(test, placed.labBusinessDay, costs));
    // The calculated totals are spread first, so a field written out below wins over one of the
    // same name. Names that can't be found become empty texts, but an invoice without a client
    // keeps its empty `clientId` as `clientName`. Only items of kind 'package' list their tests,
    // matched by the item's id.
    return {
      ...getInvoiceTotalsAndCancellation(placed, money),
      records,
      money: stateOf(placed, money),
      tests,
      id: placed.id,
      number: placed.number,
      labBusinessDay: placed.labBusinessDay,
      placedAt: placed.placedAt,
      labComputerId: placed.labComputerId,
      staffName: staffNames.get(placed.staffId) ?? '',
      patientName: patients.get(placed.patientId)?.name ?? '',
      patientInvoiceChannelId: placed.patientInvoiceChannelId,
      patientInvoiceChannelName: channels.get(placed.patientInvoiceChannelId) ?? '',
      clientId: placed.clientId,
      clientName: placed.clientId && (clients.get(placed.clientId) ?? ''),
      patientInvoiceDoctorName: addDoctorName(placed, invoicing).patientInvoiceDoctorName,
      tags: placed.tags,
      clientPays: placed.clientPays,
      serviceChargePaise: placed.serviceChargePaise,
      items: placed.items.map(({ id, kind, itemId, name, pricePaise }) => ({
        kind,
        itemId,
        name,
        pricePaise,
        packageTests: kind === 'package' ? tests.filter(test => test.patientInvoiceItemId === id).map(test => test.name) : [],
      })),
    };
  };
}

/**
 * Asks for the cost without a log position, so a cost that reached the log after the invoice still
 * counts if it applies on `day`.
 */
function readTest(records: TestRecords, day: string, costs: TestCosts): BookTest {
  const { test, log } = records;
  const { testId, name, departmentCode, departmentName } = test.content;
  const sourceId = testSourceId(test, log);
  return {
    records,
    labTestId: test.id,
    patientInvoiceItemId: test.patientInvoiceItemId,
    testId,
    name,
    departmentCode,
    departmentName,
    sourceId,
    costPaise: costs.of(testId, sourceId, day),
  };
}
