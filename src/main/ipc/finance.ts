/*
 * Ties each finance request to its payload schema, the permissions that open it and the code that
 * answers it. Requests about this computer's records go to `core.finance`, marked as reading or
 * writing. Requests for figures of the whole lab and for vendor costs go to the server with the
 * login's token. Saving a category or vendor first settles the record's id and then goes to the
 * server through `core.admin`. Exports and prints calculate nothing: they turn the report in the
 * payload into a PDF or workbook and pass it to a dialog.
 */
import {
  addTestSourceRateRequestSchema,
  cashLedgerQuerySchema,
  dayRangeQuerySchema,
  instantRangeQuerySchema,
  rateListRequestSchema,
  salesQuerySchema,
  vendorOutlabStatementQuerySchema,
} from '@orvane/contracts';
import { PERMISSION_SETS, type Permission } from '@orvane/domain';
import type { finance as financeRequests } from '@orvane/requests';
import { exportFileName } from '@orvane/templates';
import { createDocumentContext, stamped, tablePdf } from './made-documents.ts';
import {
  correctEntrySchema,
  countCashSchema,
  entriesForDaySchema,
  entryInputSchema,
  exportSchema,
  removeCashSchema,
  saveCategorySchema,
  saveVendorCategorySchema,
  saveVendorSchema,
  sourceTestCostsSchema,
  statementHereSchema,
  testSourceRatesSchema,
  vendorInvoiceSchema,
  vendorOpeningBalanceSchema,
  vendorTabSchema,
  vendorTestCostsSchema,
  voidEntrySchema,
} from './payloads/finance.ts';
import { monthSchema } from './payloads/invoicing.ts';
import { noPayload } from './payloads/shared.ts';
import { admin, finance, lab, onServer, type Rows } from './row.ts';

/**
 * Several rows share a set, so changing one in the domain package opens or closes all of them
 * together. `costReaders`, for example, guards the price and cost figures and also the requests
 * that change test rates.
 */
const {
  costReaders,
  dayBookReaders,
  drawerReaders,
  expenses,
  monthClosers,
  sales,
  settings,
  statementHereReaders,
  statementLabReaders,
  tableReaders,
  turnaround,
  vendorCategoryReaders,
  vendorEditors,
  vendorReaders,
} = PERMISSION_SETS;

/**
 * Cash mismatches and the cash ledger are open to those who may take cash out of a drawer. It is
 * the same right that `financeRemoveCash` asks for, so whoever gets it can do all three.
 */
const LEDGER_READERS: readonly Permission[] = ['cash-drawers.remove'];

/**
 * A plain list of rights opens a row to users who hold any of them, so `financeIsCounter`, which
 * joins two sets, accepts a right from either. `financeSetVendorOpeningBalance` is the exception
 * with `all`: it needs the voucher right and the settings right together.
 */
export const financeRows: Rows<typeof financeRequests> = {
  // Requests for this computer's own records, available offline
  financeRecordEntry: finance(entryInputSchema, expenses, 'write', (entry, core, ctx) => core.finance.recordEntry(ctx, entry)),
  financeVoidEntry: finance(voidEntrySchema, expenses, 'write', (voided, core, ctx) => core.finance.voidEntry(ctx, voided)),
  financeCorrectEntry: finance(correctEntrySchema, expenses, 'write', (correction, core, ctx) =>
    core.finance.correctEntry(ctx, correction),
  ),
  financeEntriesForDay: finance(entriesForDaySchema, expenses, 'read', ({ labBusinessDay }, core, ctx) =>
    core.finance.entriesForDay(ctx, labBusinessDay),
  ),
  financeDrawer: finance(noPayload, drawerReaders, 'read', (_, core, ctx) => core.finance.drawerNow(ctx)),
  financeDrawerLedger: finance(statementHereSchema, drawerReaders, 'read', (range, core, ctx) =>
    core.finance.drawerLedgerHere(ctx, range),
  ),
  financeIsCounter: finance(noPayload, [...expenses, ...drawerReaders], 'read', (_, core, ctx) =>
    core.finance.isCounterComputer(ctx),
  ),
  financeCountCash: finance(countCashSchema, ['cash-drawers.count'], 'write', (count, core, ctx) =>
    core.finance.countCash(ctx, count),
  ),
  financeRemoveCash: finance(removeCashSchema, ['cash-drawers.remove'], 'write', (removal, core, ctx) =>
    core.finance.removeCash(ctx, removal),
  ),
  financeRecordVendorInvoice: finance(vendorInvoiceSchema, expenses, 'write', (invoice, core, ctx) =>
    core.finance.recordVendorInvoice(ctx, invoice),
  ),
  financeSetVendorOpeningBalance: finance(
    vendorOpeningBalanceSchema,
    { all: ['voucher-entries.manage', 'lab-settings.manage'] },
    'write',
    (opening, core, ctx) => core.finance.setVendorOpeningBalance(ctx, opening),
  ),
  financeStatementHere: finance(statementHereSchema, statementHereReaders, 'read', (range, core, ctx) =>
    core.finance.statementHere(ctx, range),
  ),
  financeStatementLab: finance(statementHereSchema, statementLabReaders, 'read', (range, core, ctx) =>
    core.finance.statementLab(ctx, range),
  ),

  // Requests about the lab's finances, with numbers that the server calculates
  financeDayBook: onServer(dayRangeQuerySchema, dayBookReaders, (server, token, range) => server.dayBook(token, range)),
  financeMonths: onServer(noPayload, dayBookReaders, (server, token) => server.months(token)),
  financeClosedMonth: onServer(monthSchema, dayBookReaders, (server, token, { month }) => server.closedMonth(token, month)),
  financeCloseMonth: onServer(monthSchema, monthClosers, (server, token, { month }) => server.closeMonth(token, month)),
  financeCollectionStatement: onServer(instantRangeQuerySchema, sales, (server, token, range) =>
    server.collectionStatement(token, range),
  ),
  financeSales: onServer(salesQuerySchema, sales, (server, token, query) => server.sales(token, query)),
  financePatientInvoiceDoctors: onServer(dayRangeQuerySchema, sales, (server, token, range) =>
    server.patientInvoiceDoctors(token, range),
  ),
  financeClients: onServer(dayRangeQuerySchema, sales, (server, token, range) => server.clients(token, range)),
  financeTests: onServer(dayRangeQuerySchema, sales, (server, token, range) => server.tests(token, range)),
  financeTurnaround: onServer(dayRangeQuerySchema, turnaround, (server, token, range) => server.turnaround(token, range)),
  financeCashMismatches: onServer(dayRangeQuerySchema, LEDGER_READERS, (server, token, range) =>
    server.cashMismatches(token, range),
  ),
  financeCashLedger: onServer(cashLedgerQuerySchema, LEDGER_READERS, (server, token, query) => server.cashLedger(token, query)),
  financePriceAndCost: onServer(dayRangeQuerySchema, costReaders, (server, token, range) => server.priceAndCost(token, range)),
  financeDiscountsAndRefunds: onServer(dayRangeQuerySchema, statementLabReaders, (server, token, range) =>
    server.discountsAndRefunds(token, range),
  ),
  financeOutlabCosts: onServer(dayRangeQuerySchema, costReaders, (server, token, range) => server.outlabCosts(token, range)),
  financeDepartmentSales: onServer(dayRangeQuerySchema, statementLabReaders, (server, token, range) =>
    server.departmentSales(token, range),
  ),
  financePaidOut: onServer(dayRangeQuerySchema, dayBookReaders, (server, token, range) => server.paidOut(token, range)),

  // Requests about vendors, categories, and the cost of each test on a machine or at an outside lab. A record without an id is
  // new.
  financeVendors: onServer(noPayload, vendorReaders, (server, token) => server.vendors(token)),
  financeVendorTab: onServer(vendorTabSchema, vendorReaders, (server, token, { id, query }) =>
    server.vendorTab(token, id, query),
  ),
  financeSaveCategory: admin(saveCategorySchema, settings, (typed, core) => {
    // The id is written after the spread, so it replaces a missing one. A category typed without
    // an id gets a new one, while one with the id `c1` keeps it and is saved under the same id.
    const category = { ...typed, id: typed.id ?? core.newId() };
    // The category is finished before this callback, so the id would stay the same even if the
    // callback ran more than once.
    return core.admin((server, token) => server.saveCategory(token, category));
  }),
  financeSaveVendor: admin(saveVendorSchema, vendorEditors, (typed, core) => {
    // Works like saving a category, but is open to `vendorEditors`, while both kinds of category
    // need the rights in `settings`.
    const vendor = { ...typed, id: typed.id ?? core.newId() };
    return core.admin((server, token) => server.saveVendor(token, vendor));
  }),
  financeVendorCategories: onServer(noPayload, vendorCategoryReaders, (server, token) => server.vendorCategories(token)),
  financeSaveVendorCategory: admin(saveVendorCategorySchema, settings, (typed, core) => {
    // `??` replaces only null or undefined. Any other id is sent on as typed, and it is up to the
    // server to accept it.
    const category = { ...typed, id: typed.id ?? core.newId() };
    return core.admin((server, token) => server.saveVendorCategory(token, category));
  }),
  financeTestSourceRates: onServer(testSourceRatesSchema, costReaders, (server, token, { testId }) =>
    server.testSourceRates(token, testId),
  ),
  financeVendorTestCosts: onServer(vendorTestCostsSchema, costReaders, (server, token, { vendorId }) =>
    server.vendorTestCosts(token, vendorId),
  ),
  financeSourceTestCosts: onServer(sourceTestCostsSchema, costReaders, (server, token, { sourceId }) =>
    server.sourceTestCosts(token, sourceId),
  ),
  financeAddTestSourceRate: onServer(addTestSourceRateRequestSchema, costReaders, (server, token, rate) =>
    server.addTestSourceRate(token, rate),
  ),
  financePreviewRates: onServer(rateListRequestSchema, costReaders, (server, token, rates) => server.previewRates(token, rates)),
  financeApplyRates: onServer(rateListRequestSchema, costReaders, (server, token, rates) => server.applyRates(token, rates)),
  financeVendorOutlabStatement: onServer(vendorOutlabStatementQuerySchema, costReaders, (server, token, query) =>
    server.vendorOutlabStatement(token, query),
  ),

  reportExportPdf: lab(exportSchema, tableReaders, 'write', async ({ report, period }, core, ctx, _, frame) => {
    // Comes first, because stamping, drawing and saving all take what they need from this one
    // context.
    const desk = await createDocumentContext(core, ctx, frame);
    // The report is stamped before it is drawn, so the PDF shows the stamped version and not the
    // one that the window sent.
    const pdf = await tablePdf(desk, stamped(desk, report));
    // The file is named after the report's title and its period. The response only says whether
    // the file was saved.
    return { saved: await desk.output.save(pdf, exportFileName(report.title, period, 'pdf'), desk.leaving) };
  }),
  reportExportXlsx: lab(exportSchema, tableReaders, 'write', async ({ report, period }, core, ctx, _, frame) => {
    const desk = await createDocumentContext(core, ctx, frame);
    // Loaded only when a workbook is wanted, so starting the app doesn't wait for it. Later
    // exports reuse the loaded module.
    const { writeXlsx } = await import('../files/index.ts');
    // The writer takes the report's sections directly, so no PDF is drawn. Stamping is the same as
    // for the PDF, which keeps both exports of a report alike.
    const workbook = await writeXlsx(stamped(desk, report));
    // The ending must match the bytes made above. It is the only part of the name that differs
    // from the PDF export.
    return { saved: await desk.output.save(workbook, exportFileName(report.title, period, 'xlsx'), desk.leaving) };
  }),
  reportPrintTable: lab(exportSchema, tableReaders, 'write', async ({ report }, core, ctx, _, frame) => {
    // The payload has the same form as for an export, but the period is left out here, because it
    // only serves to name a file.
    const desk = await createDocumentContext(core, ctx, frame);
    // Returns the outcome of the print instead of `saved`, since a print can end in more than two
    // ways. No `confirmId` is given out, so a printed table is never confirmed later, unlike a
    // patient's report.
    return { outcome: await desk.output.print(await tablePdf(desk, stamped(desk, report)), report.title, desk.leaving) };
  }),
};
