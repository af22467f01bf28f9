// A valid payload for each request that needs one. The payloads refer to the records created in `working-day.ts`.
import type { CatalogTestSaveRequest, TabularReport } from '@orvane/contracts';
import type { REQUESTS, Request } from '@orvane/requests';
import { letterheadTemplate } from '@orvane/templates';
import { DEMO_PASSWORD, demoId, demoSetup } from '../../../../dev/lab-server/src/demo/index.ts';
import { aPatient } from '../../../../packages/application/test/a-patient.ts';
import { expense, IMAGE, resultOf, type WorkingDay } from './working-day.ts';

/**
 * The type of the whole request table, so the types below follow it when a request is added,
 * removed or changed.
 */
type Requests = typeof REQUESTS;
/**
 * Reads the payload's type from the third type argument of Request. The other arguments only have
 * to fit.
 */
type PayloadOf<Asked> = Asked extends Request<string, never, infer Payload, unknown> ? Payload : never;
/**
 * Contains a key for each request that takes a payload. Turning a key into never removes it, which
 * happens if the payload can only be undefined. So login must have an entry, while syncStatus,
 * which takes no payload, can't have one. If a new request takes a payload, validPayloads doesn't
 * compile until it is added there.
 */
export type ValidPayloads = {
  [Key in keyof Requests as PayloadOf<Requests[Key]> extends undefined ? never : Key]: PayloadOf<Requests[Key]>;
};

/**
 * One text for the requests that need an explanation, whether their field is called reason, note
 * or goAheadReason.
 */
const reason = 'Asked for by the lab';
/**
 * Shared by setPin, loginWithPin and unlockWithPin. The last two can only match a PIN that was set
 * with the same digits.
 */
const PIN = '4821';
/**
 * Written with digits only, without a plus sign or spaces. Both the invoice and the report are
 * addressed to it for WhatsApp.
 */
const PHONE = '919876543210';
/**
 * Made by the same function as the ids of the demo records, so it has their form. It stands in
 * payloads for flags, conflicts, statements and confirmations, which are therefore valid in form
 * without referring to a record of the working day.
 */
const UNKNOWN = demoId('record', 'unknown');
/**
 * The same person as the username in login, so the PIN and the password in the unlocking payloads
 * belong to the account that logged in.
 */
const anjali = demoId('staff', 'anjali');
/**
 * Deactivating, reactivating and resetting a password are aimed at this person, so that these
 * three don't affect the account of anjali. She is also named as the collector in labCollect.
 */
const lekha = demoId('staff', 'lekha');
/**
 * The name is part of what identifies a demo record. demoId also accepts a text such as "unknown",
 * so a misspelled name isn't noticed here but only when the record is looked up.
 */
const clientId = demoId('client', 'Vembanad Nursing Home');
/**
 * The vendor for invoices, opening balances and the vendor's tab. The requests about the costs of
 * tests use outlabId instead.
 */
const vendorId = demoId('vendor', 'Malabar Reagents');
/**
 * An outside laboratory is a vendor too, so its id has the kind "vendor". As the source of a test,
 * the same laboratory is named with the kind "source", as in labChangeTestSource. The rate lists
 * use neither id but the laboratory's name.
 */
const outlabId = demoId('vendor', 'Sahyadri Reference Laboratory');
/**
 * The id of the machine as equipment. Requests that expect a source, such as
 * catalogSetDefaultSource, need the id with the kind "source" for the same name, so the two can't
 * be exchanged.
 */
const analyser = demoId('equipment', 'Chemistry analyser');
/**
 * The same test as the short code AMY in the price rows and as the rule in catalogVerifyRule.
 */
const testId = demoId('test', 'AMY');
/**
 * Says explicitly that there are no contact details, with null for each field. The payload for a
 * client leaves such fields out instead, so both ways of writing it occur.
 */
const noContact = { phone: null, alternatePhone: null, email: null, address: null, note: null };

/**
 * Exported because the table of expected server requests sends the same content. Its type is taken
 * from the contract, so a new required field is noticed here. The lists and some texts are empty,
 * which keeps the test to the fields that need a value.
 */
export const SWEAT_TEST: CatalogTestSaveRequest['content'] = {
  name: 'Chloride in sweat',
  departmentCode: 'BIO',
  shortCode: 'SWEAT',
  sampleType: 'Sweat',
  sloMinutes: 240,
  aliases: [],
  fasting: 'none',
  preparation: '',
  container: '',
  parameters: [],
};

/**
 * Shared by the requests for a PDF, a spreadsheet and a printout, of which only the PDF is given a
 * period. The row has one cell because there is one column, so a new column needs a new cell in
 * the row.
 */
const TABLE: TabularReport = {
  title: 'What vendors are owed',
  subtitle: '',
  generatedAt: '2026-11-10T09:00:00Z',
  generatedBy: 'The window',
  letterhead: true,
  sections: [{ heading: null, columns: [{ label: 'Vendor', align: 'left', weight: 3 }], rows: [['Malabar']], totals: null }],
};

/**
 * A function and not a constant, because many ids and versions exist only after the working day
 * has been created. Requests that change a record get one of their own, such as toVoidId and
 * toCorrectId, or a lab test in the right stage, such as tests.submitting and tests.approving.
 * Otherwise one request could use up the record that another one needs.
 */
export function validPayloads(day: WorkingDay): ValidPayloads {
  const { today, patientId, patientInvoiceId, tests } = day;
  // The first seven characters of the day are its year and month: 2026-11-10 gives 2026-11.
  const month = today.slice(0, 7);
  // A period of a single day, with the same start and end.
  const days = { from: today, to: today };
  // The offset +05:30 is that of Indian time, so the day starts at midnight there and not in UTC.
  // For 2026-11-10, the start is 18:30 UTC on 2026-11-09.
  const instants = { from: `${today}T00:00:00+05:30`, to: `${today}T23:59:00+05:30` };
  // Used both to register a new patient and as the new details in updatePatient.
  const patient = aPatient({ name: 'Baiju Kainakary' });
  // The state that the change starts from: updatePatient sends it next to the new details, and
  // resolveConflict sends it with the choice. The version and the details describe the same
  // patient, so they have to be changed together.
  const expected = { version: 1, details: day.patient };
  // The empty list comes after the spread, so it replaces any payments in the day's draft.
  // invoicingPlace sends this draft with the total from day.draftTotalPaise, so a change to the
  // items here would no longer fit that total.
  const draft = { ...day.draft, patientPayments: [] };
  // Printing, saving and handing over a report take the same payload, and WhatsApp adds only the
  // phone number. The lab test is the one that the working day made for printing, and it belongs
  // to patientInvoiceId.
  const ready = { patientInvoiceId, labTestIds: [tests.printing.labTestId], goAheadReason: reason };

  // The keys are the names in REQUESTS, which can differ from the method names in the bridge:
  // catalogEnable here is enable there. Some payloads fit in form but not in effect, such as the
  // activation code USED-UP and the ids set to UNKNOWN, so a valid payload doesn't promise a
  // successful response.
  return {
    login: { username: 'anjali', password: DEMO_PASSWORD },
    loginWithPin: { username: 'anjali', pin: PIN },
    changeRequiredPassword: { currentPassword: DEMO_PASSWORD, newPassword: `${DEMO_PASSWORD}-anew` },
    setPin: { pin: PIN, password: DEMO_PASSWORD },
    unlockWithPin: { staffId: anjali, pin: PIN },
    unlockWithPassword: { staffId: anjali, password: DEMO_PASSWORD },
    confirmSensitive: { secret: DEMO_PASSWORD },

    listAudit: { limit: 10 },
    saveStaff: { name: 'Nisha Aryad', title: null, staffRoleIds: [demoId('role', 'bench')] },
    deactivateStaff: { id: lekha, reason },
    reactivateStaff: { id: lekha, reason },
    createLogin: { id: day.newStaffId, username: 'nisha', password: 'a-new-password' },
    resetPassword: { id: lekha, reason },
    addStaffToLab: { username: 'meera', staffRoleIds: [] },
    removeStaffFromLab: { id: day.newStaffId },
    saveStaffRole: { id: demoId('role', 'collection'), name: 'Collection' },
    deleteStaffRole: { id: day.newStaffRoleId },
    saveSettings: { offlineDays: 7, lockMinutes: 10, readiness: { done: ['staff'], dismissed: false } },
    setLabLogo: { image: IMAGE },
    savePatientInvoiceReportSignatory: { id: demoId('signatory', 'rekha'), qualifications: 'MD Pathology' },

    catalogSearchMaster: { q: 'a' },
    catalogEnable: { masterCatalogTestId: demoSetup().masterTests[0]?.id ?? '', pricePaise: 26_000 },
    catalogGetCatalogTest: { id: testId },
    catalogSaveCatalogTest: { id: null, content: SWEAT_TEST, pricePaise: 40_000, defaultSource: { equipmentId: analyser } },
    catalogSetTestActive: { id: testId, active: true },
    catalogSetDefaultSource: { id: testId, defaultSourceId: demoId('source', 'Chemistry analyser') },
    catalogPreviewPrices: { rows: [{ shortCode: 'AMY', pricePaise: 39_000 }] },
    catalogApplyPrices: { rows: [{ shortCode: 'AMY', pricePaise: 39_000 }] },
    catalogSavePackage: {
      id: demoId('package', 'BASIC'),
      shortCode: 'BASIC',
      name: 'Basic',
      pricePaise: 60_000,
      testIds: [testId],
    },
    catalogConfirmReview: { catalogTestId: testId, toVersion: 1, choices: { name: 'keep' } },
    catalogDismissReview: { catalogTestId: testId, toVersion: 1 },
    catalogVerifyRule: { ruleId: demoId('rule', 'AMY.AMY.0'), confirmAssumed: true },
    catalogSaveRules: { testId, parameterCode: 'AMY', rules: [] },

    pickLab: { labId: demoId('lab', 'Kayal') },
    createLab: { name: 'Kayal Diagnostics, Cherthala' },
    renameLab: { id: demoId('lab', 'Kayal'), name: 'Kayal Diagnostics' },
    addCompanyAdmin: { name: 'Sunil Muhamma', title: 'Director', username: 'sunil' },
    resetCompanyAdminPassword: { staffId: anjali, reason },
    setCompanyAdminActive: { staffId: anjali, active: false, reason },

    activate: { code: 'USED-UP', name: 'Front desk' },
    createLabComputerActivationCode: {},
    blockLabComputer: { id: day.otherComputerId, reason },
    unblockLabComputer: { id: day.otherComputerId },
    retireLabComputer: { id: day.otherComputerId },

    filesSaveTable: { fileName: 'Prices', format: 'csv', columns: [{ label: 'Price', align: 'right' }], rows: [['5']] },

    financeRecordEntry: expense(today),
    financeVoidEntry: { target: 'voucher-entry', targetId: day.toVoidId, reason },
    financeCorrectEntry: { targetId: day.toCorrectId, reason, replacement: expense(today) },
    financeEntriesForDay: { labBusinessDay: today },
    financeDrawerLedger: instants,
    financeCountCash: { countedPaise: 10_000, reason, checkedById: null },
    financeRemoveCash: { amountPaise: 100, note: null },
    financeRecordVendorInvoice: { vendorId, labBusinessDay: today, amountPaise: 50_000, note: null, invoiceNumber: 'MR-17' },
    financeSetVendorOpeningBalance: { vendorId, asOf: today, amountPaise: 20_000, note: null },
    financeStatementHere: instants,
    financeStatementLab: instants,
    financeDayBook: days,
    financeClosedMonth: { month },
    financeCloseMonth: { month },
    financeCollectionStatement: instants,
    financeSales: { ...days, groupBy: 'day' },
    financePatientInvoiceDoctors: days,
    financeClients: days,
    financeTests: days,
    financeTurnaround: days,
    financeCashMismatches: days,
    financeCashLedger: instants,
    financePriceAndCost: days,
    financeDiscountsAndRefunds: days,
    financeOutlabCosts: days,
    financeDepartmentSales: days,
    financePaidOut: days,
    financeVendorTab: { id: vendorId, ...days },
    financeSaveCategory: { kind: 'expense', name: 'Courier', retired: false },
    financeSaveVendor: { name: 'Muhamma Power Works', phone: null, note: null, retired: false },
    financeSaveVendorCategory: { name: 'Transport', voucherEntryCategoryId: null, retired: false },
    financeTestSourceRates: { testId },
    financeVendorTestCosts: { vendorId: outlabId },
    financeSourceTestCosts: { sourceId: demoId('source', 'Chemistry analyser') },
    financeAddTestSourceRate: { testId, vendorId: outlabId, costPaise: 12_000, fromDay: today, note: null },
    financePreviewRates: { rows: [{ shortCode: 'LIP', outlab: 'Sahyadri Reference Laboratory', costPaise: 90, fromDay: today }] },
    financeApplyRates: { rows: [{ shortCode: 'LIP', outlab: 'Sahyadri Reference Laboratory', costPaise: 90, fromDay: today }] },
    financeVendorOutlabStatement: { vendorId: outlabId, ...days },
    reportExportPdf: { report: TABLE, period: days },
    reportExportXlsx: { report: TABLE, period: null },
    reportPrintTable: { report: TABLE, period: null },

    flagsForRecord: { aggregateType: 'patient', aggregateId: patientId },
    settleFlag: { flagId: UNKNOWN, note: reason },

    invoicingFindItems: { query: 'blood' },
    invoicingQuote: draft,
    invoicingPlace: { ...draft, toldTotalPaise: day.draftTotalPaise },
    invoicingList: { limit: 20, search: 'Ammini' },
    invoicingGet: { id: patientInvoiceId },
    invoicingTakePatientPayment: { patientInvoiceId, modeCode: 'cash', amountPaise: 5000 },
    invoicingGivePatientRefund: { patientInvoiceId, modeCode: 'cash', amountPaise: 1000, reason },
    invoicingCancel: { patientInvoiceId: day.toCancelId, reason },
    invoicingSavePatientInvoiceChannel: { name: 'Camps', serviceChargePaise: null, hidden: false },
    invoicingSavePatientInvoiceDoctor: { name: 'Dr Leena Pallippad', hidden: false, ...noContact },
    invoicingSaveTag: { name: 'School', hidden: false },
    invoicingSavePaymentMode: { code: 'cash', name: 'Cash', hidden: false },
    invoicingSavePatientInvoiceDiscountReason: { code: 'camp', name: 'Camp', hidden: false },
    invoicingSetTaxRate: { taxRateBp: 0 },
    invoicingSetStaffRoleLimits: { staffRoleId: demoId('role', 'bench'), discountLimitBp: 0, refundLimitPaise: null },
    invoicingSetInvoiceCode: { labComputerId: day.otherComputerId, code: 'T9' },
    invoicingDecideDiscount: { patientInvoiceId, decision: 'approved' },
    invoicingSaveClient: {
      patientInvoiceChannelId: demoId('channel', 'hospitals'),
      name: 'Muhamma Clinic',
      clientPays: true,
      percentOffBp: 0,
      hidden: false,
    },
    invoicingSaveRate: { clientId, itemKind: 'test', itemId: testId, rate: { kind: 'price', pricePaise: 30_000 } },
    invoicingRemoveRate: { clientId, itemKind: 'test', itemId: testId },
    invoicingListClientBalances: { month },
    invoicingClientDayBook: { clientId, from: null, to: null },
    invoicingRecordClientPayment: { clientId, amountPaise: 10_000, modeCode: 'bank', paidOn: today, note: null },
    clientsRecordOpening: { clientId, id: demoId('opening', 'first'), amountPaise: 50_000, asOf: today, note: null },
    clientsVoidOpening: { id: demoId('opening', 'first'), reason },
    clientsIssueStatement: { clientId, month, reason: null },
    clientsStatements: { clientId },
    clientsStatement: { id: UNKNOWN },
    patientInvoicePrint: { patientInvoiceId },
    patientInvoiceSave: { patientInvoiceId },
    patientInvoiceWhatsapp: { patientInvoiceId, phone: PHONE },

    equipmentSave: { id: analyser, name: 'Chemistry analyser', kind: 'machine' },
    labWorkInvoiceList: {},
    labFindPatientInvoice: { query: 'Ammini' },
    labPatientHistory: { patientInvoiceId, offset: 0 },
    labPatientRecord: { patientId, offset: 0 },
    labWorklist: { departmentCode: 'BIO', stage: null, lateOnly: false },
    labRun: { testId },
    labSourceDay: {},
    labTest: { labTestId: tests.entering.labTestId },
    labCollect: { labTestIds: [tests.collecting.labTestId], collectedBy: lekha, collectedAt: new Date().toISOString() },
    labReject: { labTestId: tests.rejecting.labTestId, reason },
    labUndoCollection: { labTestId: tests.uncollecting.labTestId },
    labClaim: { labTestId: tests.claiming.labTestId },
    labSave: { ...tests.entering, results: [resultOf('entering')], remark: '' },
    labSubmit: { tests: [tests.submitting] },
    labApprove: { tests: [tests.approving], secret: DEMO_PASSWORD },
    labSendBack: { labTestId: tests.sendingBack.labTestId, note: reason },
    labRevise: { ...tests.revising, results: [resultOf('revising')], remark: 'Seen again', reason, secret: DEMO_PASSWORD },
    labNotDone: { labTestId: tests.stopping.labTestId, reason },
    labReopen: { labTestId: tests.reopening.labTestId, reason },
    labSloBreachReason: { labTestId: tests.printing.labTestId, reason },
    labChangeTestSource: { labTestIds: [tests.moving.labTestId], sourceId: demoId('source', 'Sahyadri Reference Laboratory') },
    labChooseChain: { labTestId: tests.printing.labTestId, chosenHeadId: UNKNOWN },

    reportSetupSetApprovalMode: { mode: 'manual' },
    reportSetupSetPatientInvoiceReportDepartmentSignatories: {
      departmentCode: 'BIO',
      patientInvoiceReportSignatoryIds: [demoId('signatory', 'rekha')],
    },
    reportSetupSetLetterheadImage: { slot: 'header', image: IMAGE },
    letterheadsGet: { id: day.letterheadId },
    letterheadsVersion: { id: day.letterheadId, n: 1 },
    letterheadsNew: { name: 'Festival', from: { template: 'side' } },
    letterheadsSaveDraft: { id: day.letterheadId, document: letterheadTemplate('centre') },
    letterheadsUse: { id: day.letterheadId },
    letterheadsChange: { id: day.letterheadId, input: { name: 'Everyday' } },
    letterheadsSetUses: { reports: day.letterheadId, invoices: day.letterheadId },
    letterheadsAddPicture: { image: IMAGE },
    letterheadsPicture: { id: day.letterheadPictureId },
    letterheadSpaceSet: { space: 'print' },

    reportPrepare: { patientInvoiceId },
    reportView: { patientInvoiceId },
    reportPrint: ready,
    reportSave: ready,
    reportWhatsapp: { ...ready, phone: PHONE },
    reportHandOver: ready,
    whatsappSent: { confirmId: UNKNOWN },
    printConfirmed: { confirmId: UNKNOWN },

    registerPatient: patient,
    updatePatient: { patientId, expected, details: patient },
    listPatients: { search: 'anu pillai', limit: 20, inAnyOrder: true },

    conflictCurrent: { id: UNKNOWN },
    resolveConflict: { id: UNKNOWN, choice: 'keep-current', expected },
  };
}
