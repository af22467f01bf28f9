/*
 * Defines the requests for vouchers, the cash drawer, financial reports, vendors and test costs,
 * and for exporting or printing a report as a table. A caller's arguments pass through the
 * function in the entry, which gives the payload, and the type given to `answers` describes what
 * comes back. Requests with several plain values build an object from them, while those with a
 * ready query or form use `singleArgument`. Exporting is a second step: the caller first gets a
 * report from another request, and then sends its table in the payload.
 */
import type {
  CashCounted,
  CashCountInput,
  DrawerLedger,
  DrawerNow,
  EntryInput,
  VoidInput,
  VoucherEntry,
} from '@orvane/application';
import type {
  AddTestSourceRateRequest,
  CashLedger,
  CashLedgerQuery,
  CashMismatch,
  ClientReport,
  ClosedMonth,
  CollectionStatement,
  DayBookReport,
  DayRangeQuery,
  DepartmentSales,
  DiscountsAndRefunds,
  InstantRangeQuery,
  MoneyMonth,
  OutlabCosts,
  PaidOut,
  PatientInvoiceDoctorReport,
  PriceAndCost,
  RateListAnswer,
  RateListRequest,
  SalesQuery,
  SalesSummary,
  SavedCategory,
  SavedVendor,
  SavedVendorCategory,
  SaveVendorCategoryRequest,
  SaveVendorRequest,
  SaveVoucherEntryCategoryRequest,
  TabularReport,
  TestReport,
  TestSourceRateLine,
  TurnaroundReport,
  VendorBalance,
  VendorInvoiceReceived,
  VendorOpeningBalanceSet,
  VendorOutlabStatement,
  VendorTab,
  VendorTestCost,
} from '@orvane/contracts';
import type { PrintOutcome } from './documents.ts';
import type { Saved } from './files.ts';
import { type NewOrSaved, request, singleArgument, withoutPayload } from './request.ts';

/**
 * Serves the requests that take the two ends of a period as separate arguments: `range(a, b)`
 * gives `{ from: a, to: b }`. Both are strings, so the compiler doesn't notice swapped ends. Most
 * reports from the server take a ready `DayRangeQuery` object instead and don't use this function.
 */
const range = (from: string, to: string) => ({ from, to });
/**
 * Saving as PDF, saving as a spreadsheet and printing share this payload, so a field added here
 * reaches these three requests. The whole report is sent and not a reference to it, so the caller
 * must already have it. A report without a period sends `period: null`, and the key isn't left
 * out.
 */
const table = (report: TabularReport, period: DayRangeQuery | null) => ({ report, period });

/**
 * A key here and the name in its request can differ: `financeSales` sends "finance:salesSummary",
 * so search for both before renaming one. `financeCorrectEntry` takes the old entry's id and a
 * complete replacement in one request, and answers with two ids, `voidId` and `id`. Where a query
 * is spread after an id, as in `financeVendorTab`, its fields land beside the id, and a query
 * field with the same name would replace it. `financePreviewRates` and `financeApplyRates` take
 * the same rows. Applying sends them again and doesn't refer to an earlier preview.
 */
export const finance = {
  // Requests that also work offline, on this computer's own records.
  financeRecordEntry: request('finance:recordEntry', singleArgument<EntryInput>).answers<{ id: string }>(),
  financeVoidEntry: request('finance:voidEntry', singleArgument<VoidInput>).answers<{ id: string }>(),
  financeCorrectEntry: request('finance:correctEntry', (targetId: string, reason: string, replacement: EntryInput) => ({
    targetId,
    reason,
    replacement,
  })).answers<{ voidId: string; id: string }>(),
  financeEntriesForDay: request('finance:entriesForDay', (labBusinessDay: string) => ({ labBusinessDay })).answers<
    VoucherEntry[]
  >(),
  financeDrawer: request('finance:drawer', withoutPayload).answers<DrawerNow>(),
  financeDrawerLedger: request('finance:drawerLedger', range).answers<DrawerLedger>(),
  financeIsCounter: request('finance:isCounter', withoutPayload).answers<boolean>(),
  financeCountCash: request('finance:countCash', singleArgument<CashCountInput>).answers<CashCounted>(),
  financeRemoveCash: request('finance:removeCash', (amountPaise: number, note: string | null) => ({
    amountPaise,
    note,
  })).answers<{ id: string }>(),
  financeRecordVendorInvoice: request('finance:recordVendorInvoice', singleArgument<VendorInvoiceReceived>).answers<{
    /**
     * The answer's type has no balance, so a screen that shows what is owed must ask again, for
     * example with `financeVendors`.
     */
    id: string;
  }>(),
  financeSetVendorOpeningBalance: request('finance:setVendorOpeningBalance', singleArgument<VendorOpeningBalanceSet>).answers<{
    /**
     * Here too, the caller gets an id and not the new balance.
     */
    id: string;
  }>(),
  financeStatementHere: request('finance:statementHere', range).answers<CollectionStatement>(),
  financeStatementLab: request('finance:statementLab', range).answers<CollectionStatement>(),

  // Requests for reports that the server calculates, and the request that closes a month.
  financeDayBook: request('finance:dayBook', singleArgument<DayRangeQuery>).answers<DayBookReport>(),
  financeMonths: request('finance:months', withoutPayload, 'moneyMonths').answers<MoneyMonth[]>(),
  financeClosedMonth: request('finance:closedMonth', (month: string) => ({ month })).answers<ClosedMonth>(),
  financeCloseMonth: request('finance:closeMonth', (month: string) => ({ month })).answers<MoneyMonth>(),
  financeCollectionStatement: request(
    'finance:collectionStatement',
    singleArgument<InstantRangeQuery>,
  ).answers<CollectionStatement>(),
  financeSales: request('finance:salesSummary', singleArgument<SalesQuery>).answers<SalesSummary>(),
  financePatientInvoiceDoctors: request(
    'finance:patientInvoiceDoctorPerformance',
    singleArgument<DayRangeQuery>,
  ).answers<PatientInvoiceDoctorReport>(),
  financeClients: request('finance:clientPerformance', singleArgument<DayRangeQuery>).answers<ClientReport>(),
  financeTests: request('finance:testPerformance', singleArgument<DayRangeQuery>).answers<TestReport>(),
  financeTurnaround: request('finance:turnaround', singleArgument<DayRangeQuery>).answers<TurnaroundReport>(),
  financeCashMismatches: request('finance:cashMismatches', singleArgument<DayRangeQuery>).answers<CashMismatch[]>(),
  financeCashLedger: request('finance:cashLedger', singleArgument<CashLedgerQuery>).answers<CashLedger>(),
  financePriceAndCost: request('finance:priceAndCost', singleArgument<DayRangeQuery>).answers<PriceAndCost>(),
  financeDiscountsAndRefunds: request(
    'finance:discountsAndRefunds',
    singleArgument<DayRangeQuery>,
  ).answers<DiscountsAndRefunds>(),
  financeOutlabCosts: request('finance:outlabCosts', singleArgument<DayRangeQuery>).answers<OutlabCosts>(),
  financeDepartmentSales: request('finance:departmentSales', singleArgument<DayRangeQuery>).answers<DepartmentSales>(),
  financePaidOut: request('finance:paidOut', singleArgument<DayRangeQuery>).answers<PaidOut>(),

  financeVendors: request('finance:vendors', withoutPayload).answers<VendorBalance[]>(),
  financeVendorTab: request('finance:vendorTab', (id: string, query: DayRangeQuery) => ({ id, ...query })).answers<VendorTab>(),
  financeSaveCategory: request(
    'finance:saveVoucherEntryCategory',
    singleArgument<NewOrSaved<SaveVoucherEntryCategoryRequest>>,
  ).answers<SavedCategory>(),
  financeSaveVendor: request('finance:saveVendor', singleArgument<NewOrSaved<SaveVendorRequest>>).answers<SavedVendor>(),
  financeVendorCategories: request('finance:vendorCategories', withoutPayload).answers<SavedVendorCategory[]>(),
  financeSaveVendorCategory: request(
    'finance:saveVendorCategory',
    singleArgument<NewOrSaved<SaveVendorCategoryRequest>>,
  ).answers<SavedVendorCategory>(),
  financeTestSourceRates: request('finance:testSourceRates', (testId: string) => ({ testId })).answers<TestSourceRateLine[]>(),
  financeVendorTestCosts: request('finance:vendorTestCosts', (vendorId: string) => ({ vendorId })).answers<VendorTestCost[]>(),
  financeSourceTestCosts: request('finance:sourceTestCosts', (sourceId: string) => ({ sourceId })).answers<VendorTestCost[]>(),
  financeAddTestSourceRate: request(
    'finance:addTestSourceRate',
    singleArgument<AddTestSourceRateRequest>,
  ).answers<TestSourceRateLine>(),
  financePreviewRates: request('finance:previewRates', (rows: RateListRequest['rows']) => ({ rows })).answers<RateListAnswer>(),
  financeApplyRates: request('finance:applyRates', (rows: RateListRequest['rows']) => ({ rows })).answers<RateListAnswer>(),
  financeVendorOutlabStatement: request('finance:vendorOutlabStatement', (vendorId: string, query: DayRangeQuery) => ({
    vendorId,
    ...query,
  })).answers<VendorOutlabStatement>(),

  reportExportPdf: request('finance:exportTablePdf', table).answers<Saved>(),
  reportExportXlsx: request('finance:exportTableXlsx', table).answers<Saved>(),
  reportPrintTable: request('finance:printTable', table).answers<{ outcome: PrintOutcome }>(),
};
