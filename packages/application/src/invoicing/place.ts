/*
 * Turns a draft into a stored invoice with a number, a lab order and payment records. `execute`
 * reads the setup and the catalog and makes the checks that need no transaction; `#place` does the
 * rest in one synchronous unit of work. There, pricing and the checks of payments and patient come
 * before the number is drawn, and the writes follow in the order invoice, lab order, payments. One
 * reading of the clock serves them all, so their times and days agree.
 */
import type { CatalogSnapshot, DiscountStatus, InvoicingSetup, PatientInvoicePlaced } from '@orvane/contracts';
import {
  ageOn,
  calendarDate,
  checkPatientPayment,
  DomainError,
  formatPatientInvoiceNumber,
  INVOICE_CODE,
  localParts,
  type MoneyEvent,
  patientInvoiceState,
  type Totals,
} from '@orvane/domain';
import {
  type CounterContext,
  type Ids,
  type StoredPatientInvoice,
  storeAndQueueChange,
  type UnitOfWorkTx,
} from '../store/index.ts';
import type { CounterDeps } from './counter-deps.ts';
import type { PatientInvoiceDraft, PricedDraft } from './draft.ts';
import { checkPaymentMode, readCatalog, readSetup } from './held-setup.ts';
import { storeCheckedPatientPayment } from './money-records.ts';
import { type InvoiceFigures, patientInvoiceRecord } from './money-state.ts';
import { priceDraft } from './pricing.ts';

export interface PlacedPatientInvoice {
  patientInvoiceId: string;
  number: string;
  totals: Totals;
  balanceDuePaise: number;
  readyAt: string | null;
  discountStatus: DiscountStatus;
}

/**
 * `invoiceCode` stands beside `setup` because it has been checked by then, while the field in the
 * setup may still be null.
 */
type Placing = { draft: PatientInvoiceDraft; setup: InvoicingSetup; invoiceCode: string; catalog: CatalogSnapshot };

/**
 * Places an invoice: prices the draft, numbers it, and stores it with its lab order and first payments. If any step fails,
 * nothing is stored.
 */
export class PlacePatientInvoice {
  readonly #deps: CounterDeps;

  constructor(deps: CounterDeps) {
    this.#deps = deps;
  }

  async execute(ctx: CounterContext, draft: PatientInvoiceDraft): Promise<PlacedPatientInvoice> {
    const setup = await readSetup(this.#deps.setup);
    const { invoiceCode } = setup;
    // The null check must come first: `test` turns null into the text "null" and would match the
    // pattern against that.
    if (invoiceCode === null || !INVOICE_CODE.test(invoiceCode)) {
      throw new DomainError('NO_INVOICE_CODE', 'This computer has no invoice code; ask the admin to set one.');
    }
    // `priceDraft` accepts a draft without items, so this is the check that keeps an empty invoice
    // from being placed.
    if (draft.items.length === 0) throw new DomainError('NO_ITEMS', 'Add at least one test or package.');
    const catalog = await readCatalog(this.#deps.catalog);
    return this.#deps.uow.run(tx => this.#place(tx, ctx, { draft, setup, invoiceCode, catalog }));
  }

  #place(tx: UnitOfWorkTx, ctx: CounterContext, { draft, setup, invoiceCode, catalog }: Placing): PlacedPatientInvoice {
    const { clock, ids, openPatientOrder } = this.#deps;
    // Read the time inside the transaction, which may have waited for a cash count. Otherwise, the invoice could be dated before
    // the count, but its cash payment after it.
    const now = clock.now();
    const making = { ctx, ids, now };
    const priced = priceDraft(ctx, draft, setup, catalog, now);
    // Only a draft that states a total is compared. If the user was told 11,000 and the price is
    // now 12,000, the invoice is refused; a fall in price is refused too.
    const { toldTotalPaise = priced.totals.totalPaise } = draft;
    if (toldTotalPaise !== priced.totals.totalPaise) throw new DomainError('PRICE_CHANGED', 'The invoice has another total now.');
    // Checks the modes of all payments before any amount, so an unknown mode is reported even if
    // its amount is also invalid.
    for (const { modeCode } of draft.patientPayments) checkPaymentMode(setup, modeCode);

    const id = ids.next();
    const labBusinessDay = calendarDate(now, ctx.timeZone);
    const content = invoiceContent(draft, priced, labBusinessDay, ids);
    // Throws if a payment does not fit the balance, so it must run before the first write.
    const balanceDuePaise = balanceAfter(draft.patientPayments, content);

    const patient = tx.patients.findById(draft.patientId);
    // A missing patient gives undefined here, so an unknown id and a patient of another lab end in
    // the same error.
    if (patient?.labId !== ctx.labId) throw new DomainError('PATIENT_NOT_FOUND', 'No such patient on this computer.');
    // Drawn after all the checks above, so that a refused draft takes no number. The sequence runs
    // per invoice code and lab day.
    const sequence = tx.counter.next(invoiceCode, labBusinessDay);
    // For example, code C1 at 10:00 on 10 March 2025 with sequence 1 gives C1-100325-1000-001.
    const number = formatPatientInvoiceNumber(invoiceCode, localParts(now, ctx.timeZone), sequence);

    const change = { type: 'PatientInvoiceIssued', id, payload: { number, ...content } } as const;
    // The callback saves the invoice and returns it; the lab order below is opened from this
    // stored form, not from the draft.
    const patientInvoice = storeAndQueueChange(tx.changes, making, change, (read): StoredPatientInvoice => {
      const { labId, labComputerId, actorId } = ctx;
      const stored = { id, labId, labComputerId, staffId: actorId, placedAt: now.toISOString(), ...read };
      tx.patientInvoices.savePatientInvoice(stored);
      return stored;
    });
    // The age is counted on the lab's day, which just after midnight can be a day later than the
    // UTC date.
    openPatientOrder(tx, {
      ctx,
      ids,
      patientInvoice,
      catalog,
      patient: { sex: patient.sex, age: ageOn(patient.birth, labBusinessDay) },
      now,
    });
    // Modes and amounts were checked above, and the payments are stored in the same order in which
    // `balanceAfter` checked them.
    for (const { modeCode, amountPaise } of draft.patientPayments) {
      storeCheckedPatientPayment(tx, making, { patientInvoiceId: id, amountPaise, modeCode });
    }

    const { totals, readyAt, discountStatus } = priced;
    return { patientInvoiceId: id, number, totals, balanceDuePaise, readyAt, discountStatus };
  }
}

/**
 * Gathers all that the invoice keeps, apart from its number, which is not drawn yet. Each item
 * gets its own id. `sampleTypes` and `includedIn` are left out of the stored items, and the totals
 * are spread into the top level.
 */
function invoiceContent(
  draft: PatientInvoiceDraft,
  { items, totals, clientPays, discountStatus, serviceChargePaise, taxRateBp, readyAt }: PricedDraft,
  labBusinessDay: string,
  ids: Ids,
): Omit<PatientInvoicePlaced, 'number'> {
  return {
    patientId: draft.patientId,
    patientInvoiceChannelId: draft.patientInvoiceChannelId,
    clientId: draft.clientId,
    clientPays,
    patientInvoiceDoctorId: draft.patientInvoiceDoctorId,
    patientInvoiceDoctorName: draft.patientInvoiceDoctorName,
    tags: draft.tags,
    items: items.map(({ sampleTypes: _, includedIn: __, ...item }) => ({ id: ids.next(), ...item })),
    discount: draft.discount,
    discountStatus,
    serviceChargePaise,
    taxRateBp,
    ...totals,
    readyAt,
    labBusinessDay,
  };
}

/** Checks each payment against the balance that the earlier payments leave. Returns the balance after the last payment. */
function balanceAfter(payments: PatientInvoiceDraft['patientPayments'], figures: InvoiceFigures): number {
  const invoice = patientInvoiceRecord(figures);
  // The payments are not stored yet, so they are played through in memory. With 12,000 due, 7000
  // leaves 5000, and a second payment of 5001 is refused. Without payments the loop is skipped and
  // the full balance is returned.
  const taken: MoneyEvent[] = [];
  for (const { amountPaise } of payments) {
    checkPatientPayment(patientInvoiceState(invoice, taken), amountPaise);
    taken.push({ type: 'PatientPaymentTaken', amountPaise });
  }
  return patientInvoiceState(invoice, taken).balanceDuePaise;
}
