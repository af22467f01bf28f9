// Made-up discount requests and invoices for the finance pages.
import type { CollectionStatement, DiscountRequest, InvoiceRow } from '@orvane/contracts';
import { EMPTY_SUMMARY } from '../src/finance/cash/statement-figures.tsx';
import { at } from './made-up-invoices.ts';
import { idOf } from './made-up-lab.ts';

/**
 * Supplies discount requests, invoice rows and a small collection statement, with amounts in
 * paise. Each builder derives ids and invoice numbers from a small number and lets the caller
 * replace fields. Discount requests take their patient from this list by number minus one, so 1 to
 * 3 give these names and 4 gives "Patient 4". The second name is long, which shows how a page
 * copes with such a name.
 */
const NAMES = ['Asha Pillai', 'Thekkekuttukaranveettil Muhammed Abdurahiman Kunjalikutty', 'Ravi Menon'];

/** A request to approve a discount above the limit of the person who gave it. */
export const discountRequest = (number: number, change: Partial<DiscountRequest> = {}): DiscountRequest => ({
  patientInvoiceId: idOf(number),
  number: `R1-081126-0900-00${number}`,
  patientName: NAMES[number - 1] ?? `Patient ${number}`,
  items: ['Complete blood count', 'Thyroid stimulating hormone'],
  grossPaise: 60_000,
  discountPaise: 12_000,
  requestedBy: 'Meera Nair',
  reasonName: 'Senior citizen',
  note: null,
  placedAt: at('09:10'),
  ...change,
});

/** An invoice of 8 November as a row of the collection statement. */
export const invoiceRow = (number: number, change: Partial<InvoiceRow> = {}): InvoiceRow => ({
  patientInvoiceId: idOf(number),
  number: `R1-081126-10${String(number).padStart(2, '0')}-${String(number).padStart(3, '0')}`,
  patientName: ['Zara Varma', 'Anil Kurian', 'Lakshmi Iyer'][number % 3] ?? '',
  clientName: null,
  items: ['CBC'],
  totalPaise: 35_000 * number,
  discountPaise: 0,
  netPaise: 35_000 * number,
  receivedPaise: 35_000 * number,
  pendingPaise: 0,
  staffName: 'Asha Pillai',
  placedAt: '2026-11-08T04:30:00.000Z',
  credit: false,
  cancelled: false,
  ...change,
});

/**
 * The summary is written by hand to agree with the single row: invoiceRow(1) is 35,000 paise,
 * fully received. Row 2 would be 70,000, so changing the rows means changing the count and the
 * amounts here too. EMPTY_SUMMARY must be spread first, or it would overwrite them.
 */
export const STATEMENT: CollectionStatement = {
  invoices: [invoiceRow(1)],
  pendingCollected: [],
  cancelled: [],
  summary: {
    ...EMPTY_SUMMARY,
    patientInvoiceCount: 1,
    netPaise: 35_000,
    cashAtInvoicingPaise: 35_000,
    netCashPaise: 35_000,
  },
  counts: [],
  removals: [],
};
