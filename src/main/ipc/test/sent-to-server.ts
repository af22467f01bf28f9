// The expected values for an automated test: which request the back end must send to the lab's server for each call from the
// window. In each row of the table, all values are different, so that the test notices swapped ones.
import type { RulesSaveRequest, SalesQuery, SettingsRequest } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { letterheadTemplate } from '@orvane/templates';
import { SWEAT_TEST } from './valid-payloads.ts';
import { IMAGE } from './working-day.ts';

/** A call, the expected method and path, and the expected body. For a GET, the third value is the query instead. */
type Row = [ask: (api: Bridge) => Promise<unknown>, route: string, sent?: unknown];

/** Replaces the random id of a new record. The test compares the requests with fixed texts, which can't contain a random id. */
export const NEW_ID = 'new-id';

/**
 * Four ids in the form of a version 4 UUID. Each consists of one repeated letter, apart from the
 * version and variant digits, so a failed comparison shows at once which id is in the wrong place.
 * For example, chooseChain(A, B) must put A in the path and B in the body.
 */
const A = 'aaaaaaaa-aaaa-4aaa-8aaa-aaaaaaaaaaaa';
const B = 'bbbbbbbb-bbbb-4bbb-8bbb-bbbbbbbbbbbb';
const C = 'cccccccc-cccc-4ccc-8ccc-cccccccccccc';
const D = 'dddddddd-dddd-4ddd-8ddd-dddddddddddd';
/**
 * Plain calendar days, for requests that ask for whole days. Month and day differ between the two,
 * so a swapped from and to is noticed. Most rows expect these two fields unchanged as the query,
 * but vendorOutlabStatement adds the vendor's id to them.
 */
const DAYS = { from: '2026-03-04', to: '2026-05-06' };
/**
 * Exact times in UTC, for requests whose period can start or end within a day. They must arrive
 * with their time and the Z, so they can't be replaced by DAYS.
 */
const INSTANTS = { from: '2026-03-04T05:06:00Z', to: '2026-05-06T07:08:00Z' };

/**
 * Has no id, so saving it must create a record with POST /staff. With id A added, the same fields
 * must go to PATCH /staff/A. The expected body is this object in both cases, so the id may appear
 * only in the path.
 */
const person = { name: 'Nisha Aryad', title: 'Nurse', staffRoleIds: [B, C] };
/**
 * Follows the same rule as person: without an id it is a POST, and with one it is a PATCH whose
 * body doesn't repeat the id. The permissions are expected as a list in this order.
 */
const role = { name: 'Collection', permissions: ['lab-test-samples.manage', 'patients.read'] };
/**
 * The staffId is B because A is the id of the signatory itself in the row that updates it. That
 * row also adds retired, which must reach the body, while the row for a new signatory expects no
 * such field.
 */
const signatory = { staffId: B, qualifications: 'MD Pathology', signature: IMAGE, sortOrder: 3 };
/**
 * The four numbers differ from each other, so a limit that ends up in another field is noticed.
 * The nested readiness object must be sent along whole, not flattened or left out.
 */
const settings: SettingsRequest = {
  offlineDays: 9,
  lockMinutes: 12,
  timeZone: 'Asia/Dubai',
  sloAtRiskPercent: 75,
  keepMonths: 24,
  readiness: { done: ['staff'], dismissed: true },
};
/**
 * The rule's own id is D, and the test's id A belongs in the path together with the parameter code
 * HB. The two ages differ in both value and unit, so mixing up a value or a unit between ageFrom
 * and ageTo is noticed. The limits have decimals, which must not be rounded.
 */
const rules: RulesSaveRequest['rules'] = [
  { id: D, sex: 'female', ageFrom: { value: 2, unit: 'months' }, ageTo: { value: 40, unit: 'years' }, low: 1.5, high: 7.25 },
];
/**
 * Used without an id for a POST and with id A for a PUT to that package's path. Here active is
 * false, so a value that is lost or replaced by true on the way is noticed. The price is in paise:
 * 60,000 paise are 600 rupees.
 */
const pack = { shortCode: 'CARE', name: 'Heart care', pricePaise: 60_000, testIds: [B, C], active: false };
/**
 * The preview and the real change must send the same rows, and only the last part of the path
 * differs. The price is 390.50 rupees, so rounding to whole rupees would change it.
 */
const prices = [{ shortCode: 'AMY', pricePaise: 39_050 }];
/**
 * Here the outside laboratory is given by name, not by id as in cost below. The rows go unchanged
 * to both the preview and the real change. The cost of 9,075 paise is 90.75 rupees.
 */
const rates = [{ shortCode: 'LIP', outlab: 'Sahyadri', costPaise: 9_075, fromDay: '2026-04-05' }];
/**
 * With "as const", kind keeps the type 'machine'. Otherwise TypeScript would widen it to any
 * string. The object is sent by POST when new and by PATCH with the id in the path when it exists.
 */
const machine = {
  name: 'Chemistry analyser',
  kind: 'machine',
  serial: 'X7',
  purchasePricePaise: 900_050,
  retired: true,
} as const;
/**
 * Spread into doctor, client and vendor, so a change here changes the calls and the expected
 * bodies of all three. Every field has a text, and the two phone numbers differ only in their last
 * digit, which is enough to notice that they were swapped.
 */
const contact = {
  phone: '55500 00101',
  alternatePhone: '55500 00102',
  email: 'desk@example.org',
  address: 'Beach Road',
  note: 'Ring',
};
/**
 * Records of the invoicing setup are saved with PUT even when they are new, because the id is part
 * of the path. Without an id, the back end has to make one, which the expected path shows as
 * NEW_ID. The body has no id in either case.
 */
const channel = { name: 'Camps', serviceChargePaise: 2_525, hidden: true };
/**
 * Saved like channel, with the id only in the path. The fields from contact stay at the top level
 * of the body next to the doctor's own fields, not in an object of their own.
 */
const doctor = { name: 'Dr Leena Pallippad', hidden: true, registrationNumber: 'KL 7', ...contact };
/**
 * The channel's id is B because A is the client's own id in the path. The flags clientPays and
 * hidden have opposite values, so swapping them is noticed. The discount is in basis points, a
 * hundredth of a percent each: 1,250 are 12.5 percent.
 */
const client = {
  patientInvoiceChannelId: B,
  name: 'Muhamma Clinic',
  clientPays: true,
  percentOffBp: 1_250,
  hidden: false,
  contactPerson: 'Sunil',
  ...contact,
};
/**
 * The smallest of the setup records. It is saved like channel: the id, given or new, goes in the
 * path, and these two fields are the whole body.
 */
const tag = { name: 'School', hidden: true };
/**
 * Unlike the setup records, a payment carries its own id in the body, because the path already
 * contains the client's id A. Without an id, the expected body has NEW_ID. With id B, exactly that
 * id must be sent and not a new one.
 */
const payment = { amountPaise: 500_050, modeCode: 'bank', paidOn: '2026-11-10', note: 'For October' };
/**
 * Gets its id in the same way as payment. The day is called asOf here and paidOn there, so the two
 * objects can't stand in for each other.
 */
const opening = { amountPaise: 70_025, asOf: '2026-04-01', note: 'As they told us' };
/**
 * Fills in every filter next to the period, so a filter that is dropped is noticed. The doctor's
 * name contains spaces and an ampersand, which must be encoded in the query. Otherwise the name
 * would end after "Dr Leena", and "Sons" would become a parameter of its own.
 */
const sales: SalesQuery = {
  ...DAYS,
  groupBy: 'tag',
  patientInvoiceChannelId: A,
  clientId: B,
  patientInvoiceDoctorName: 'Dr Leena & Sons',
  tag: 'School',
};
/**
 * New and existing categories are both sent with POST to the same path, so the id is in the body:
 * NEW_ID for a new one and A for an existing one. With "as const", kind keeps the type 'income'
 * instead of becoming any string.
 */
const category = { kind: 'income', name: 'Scrap', retired: true } as const;
/**
 * Saved like category, with the id in the body. The id of its category is B, so it can't be
 * confused with the vendor's own id A.
 */
const vendor = { categoryId: B, name: 'Muhamma Power Works', retired: true, contactPerson: 'Biju', ...contact };
/**
 * Also saved with the id in the body. It refers to a voucher entry category by the id B, while
 * vendor refers to its category in the field categoryId.
 */
const vendorCategory = { name: 'Transport', voucherEntryCategoryId: B, retired: true };
/**
 * The test's id is expected twice: in the path and, unlike the ids of most other records here,
 * again in the body. The vendor's id B must not take its place. The cost of 12,075 paise is 120.75
 * rupees.
 */
const cost = { testId: A, vendorId: B, costPaise: 12_075, fromDay: '2026-04-05', note: 'New list' };
/**
 * Three fields hold an id, and each has a different one: A for the actor, B for the target and C
 * for about. The limit is added in the table, where the call has the number 20 and the expected
 * query has the text '20', because the values in a URL are texts.
 */
const audit = { ...INSTANTS, actorId: A, action: 'staff.created', targetType: 'staff', targetId: B, about: C, cursor: 'next_1' };

/**
 * A row without a third value expects neither a body nor a query. Some rows also check a decision
 * of the back end: a reason is trimmed, listFlags adds the state "all" by itself, and
 * setCompanyAdminActive chooses between the paths reactivate and deactivate. Where one call has
 * two outcomes, such as with or without an id, it has a row for each. A fixture is used for both
 * the call and the expected body, so changing its values keeps them in step, but a renamed field
 * must exist in the contract.
 */
export const SENT_TO_SERVER: Row[] = [
  [api => api.listAudit({ ...audit, limit: 20 }), 'GET /audit-log', { ...audit, limit: '20' }],
  [api => api.listStaff(), 'GET /staff'],
  [api => api.saveStaff(person), 'POST /staff', person],
  [api => api.saveStaff({ id: A, ...person }), `PATCH /staff/${A}`, person],
  [api => api.deactivateStaff(A, '  gone  '), `POST /staff/${A}/deactivate`, { reason: 'gone' }],
  [api => api.reactivateStaff(A, 'back'), `POST /staff/${A}/reactivate`, { reason: 'back' }],
  [
    api => api.createLogin(A, 'nisha', 'a-new-password'),
    `POST /staff/${A}/login`,
    { username: 'nisha', password: 'a-new-password' },
  ],
  [api => api.resetPassword(A, 'forgotten'), `POST /staff/${A}/password`, { reason: 'forgotten' }],
  [api => api.addStaffToLab('nisha', [A, B]), 'POST /staff/lab-memberships', { username: 'nisha', staffRoleIds: [A, B] }],
  [api => api.removeStaffFromLab(A), `DELETE /staff/${A}/lab-membership`],
  [api => api.listStaffRoles(), 'GET /staff-roles'],
  [api => api.saveStaffRole(role), 'POST /staff-roles', role],
  [api => api.saveStaffRole({ id: A, ...role }), `PATCH /staff-roles/${A}`, role],
  [api => api.deleteStaffRole(A), `DELETE /staff-roles/${A}`],
  [api => api.getSettings(), 'GET /settings'],
  [api => api.saveSettings(settings), 'PUT /settings', settings],
  [api => api.setLabLogo(IMAGE), 'PUT /settings/logo', { image: IMAGE }],
  [api => api.setLabLogo(null), 'PUT /settings/logo', { image: null }],
  [api => api.listPatientInvoiceReportSignatories(), 'GET /patient-invoice-report-signatories'],
  [api => api.listPatientInvoiceReportSignatoryStaff(), 'GET /patient-invoice-report-signatories/staff'],
  [api => api.savePatientInvoiceReportSignatory(signatory), 'POST /patient-invoice-report-signatories', signatory],
  [
    api => api.savePatientInvoiceReportSignatory({ id: A, ...signatory, retired: true }),
    `PATCH /patient-invoice-report-signatories/${A}`,
    { ...signatory, retired: true },
  ],

  [api => api.searchMaster('iron study'), 'GET /catalog/master', { q: 'iron study' }],
  [
    api => api.enable(A, 26_050, 'FE', { equipmentId: B }),
    'POST /catalog/tests/enable',
    { masterCatalogTestId: A, pricePaise: 26_050, shortCode: 'FE', defaultSource: { equipmentId: B } },
  ],
  [api => api.listCatalogTests(), 'GET /catalog/tests'],
  [api => api.getCatalogTest(A), `GET /catalog/tests/${A}`],
  [
    api => api.saveCatalogTest(null, SWEAT_TEST, 40_050, { vendorId: B }),
    'POST /catalog/tests',
    { content: SWEAT_TEST, pricePaise: 40_050, defaultSource: { vendorId: B } },
  ],
  [api => api.saveCatalogTest(A, SWEAT_TEST, 40_050), `PUT /catalog/tests/${A}`, { content: SWEAT_TEST, pricePaise: 40_050 }],
  [api => api.setTestActive(A, false), `POST /catalog/tests/${A}/active`, { active: false }],
  [api => api.setTestActive(A, true), `POST /catalog/tests/${A}/active`, { active: true }],
  [api => api.setCatalogTestDefaultSource(A, B), `PUT /catalog/tests/${A}/default-source`, { defaultSourceId: B }],
  [api => api.previewPrices(prices), 'POST /catalog/tests/prices/preview', { rows: prices }],
  [api => api.applyPrices(prices), 'POST /catalog/tests/prices/apply', { rows: prices }],
  [api => api.listPackages(), 'GET /catalog/packages'],
  [api => api.savePackage(pack), 'POST /catalog/packages', pack],
  [api => api.savePackage({ id: A, ...pack }), `PUT /catalog/packages/${A}`, pack],
  [api => api.listCatalogTestUpdateReviews(), 'GET /catalog/reviews'],
  [
    api => api.confirmCatalogTestUpdateReview(A, 3, { name: 'keep', sampleType: 'take' }),
    `POST /catalog/reviews/${A}`,
    { toVersion: 3, choices: { name: 'keep', sampleType: 'take' } },
  ],
  [api => api.dismissCatalogTestUpdateReview(A, 3), `POST /catalog/reviews/${A}/dismiss`, { toVersion: 3 }],
  [api => api.verifyRule(A, true), `POST /catalog/rules/${A}/verify`, { confirmAssumed: true }],
  [api => api.verifyRule(A, false), `POST /catalog/rules/${A}/verify`, { confirmAssumed: false }],
  [api => api.saveRules(A, 'HB', rules), `PUT /catalog/tests/${A}/parameters/HB/rules`, { rules }],
  [api => api.listDepartments(), 'GET /catalog/departments'],
  [api => api.listAnalytes(), 'GET /catalog/analytes'],

  [api => api.pickLab(A), 'POST /auth/lab', { labId: A }],
  [api => api.getCompany(), 'GET /company'],
  [api => api.createLab('Beach'), 'POST /company/labs', { name: 'Beach' }],
  [api => api.renameLab(A, 'Harbour'), `PUT /company/labs/${A}`, { name: 'Harbour' }],
  [
    api => api.addCompanyAdmin({ name: 'Sunil Muhamma', title: 'Director', username: 'sunil' }),
    'POST /company/company-admins',
    { name: 'Sunil Muhamma', title: 'Director', username: 'sunil' },
  ],
  [api => api.resetCompanyAdminPassword(A, 'lost'), `POST /company/company-admins/${A}/password`, { reason: 'lost' }],
  [api => api.setCompanyAdminActive(A, true, 'back'), `POST /company/company-admins/${A}/reactivate`, { reason: 'back' }],
  [api => api.setCompanyAdminActive(A, false, 'left'), `POST /company/company-admins/${A}/deactivate`, { reason: 'left' }],

  [api => api.listLabComputers(), 'GET /lab-computers'],
  [api => api.createLabComputerActivationCode(), 'POST /lab-computers/activation-codes', {}],
  [api => api.blockLabComputer(A, 'stolen'), `POST /lab-computers/${A}/block`, { reason: 'stolen' }],
  [api => api.unblockLabComputer(A), `POST /lab-computers/${A}/unblock`],
  [api => api.retireLabComputer(A), `POST /lab-computers/${A}/retire`],
  [api => api.setInvoiceCode(A, 'T9'), `PUT /lab-computers/${A}/code`, { code: 'T9' }],
  [api => api.setInvoiceCode(A, null), `PUT /lab-computers/${A}/code`, { code: null }],

  [api => api.dayBook(DAYS), 'GET /finance/day-book', DAYS],
  [api => api.moneyMonths(), 'GET /finance/months'],
  [api => api.closedMonth('2026-02'), 'GET /finance/months/2026-02'],
  [api => api.closeMonth('2026-02'), 'POST /finance/months/2026-02/close'],
  [
    api => api.collectionStatement({ ...INSTANTS, labComputerId: A }),
    'GET /finance/collection-statement',
    { ...INSTANTS, labComputerId: A },
  ],
  [api => api.salesSummary(sales), 'GET /finance/sales', sales],
  [api => api.patientInvoiceDoctorPerformance(DAYS), 'GET /finance/performance/patient-invoice-doctors', DAYS],
  [api => api.clientPerformance(DAYS), 'GET /finance/performance/clients', DAYS],
  [api => api.testPerformance(DAYS), 'GET /finance/performance/tests', DAYS],
  [api => api.turnaround(DAYS), 'GET /finance/turnaround', DAYS],
  [api => api.cashMismatches(DAYS), 'GET /finance/cash-mismatches', DAYS],
  [api => api.cashLedger({ ...INSTANTS, labComputerId: A }), 'GET /finance/cash-ledger', { ...INSTANTS, labComputerId: A }],
  [api => api.priceAndCost(DAYS), 'GET /finance/reports/price-and-cost', DAYS],
  [api => api.discountsAndRefunds(DAYS), 'GET /finance/reports/discounts-and-refunds', DAYS],
  [api => api.outlabCosts(DAYS), 'GET /finance/reports/outlab-costs', DAYS],
  [api => api.departmentSales(DAYS), 'GET /finance/reports/departments', DAYS],
  [api => api.paidOut(DAYS), 'GET /finance/reports/paid-out', DAYS],
  [api => api.vendors(), 'GET /finance/vendors'],
  [api => api.vendorTab(A, DAYS), `GET /finance/vendors/${A}`, DAYS],
  [api => api.saveVoucherEntryCategory(category), 'POST /finance/voucher-entry-categories', { id: NEW_ID, ...category }],
  [api => api.saveVoucherEntryCategory({ id: A, ...category }), 'POST /finance/voucher-entry-categories', { id: A, ...category }],
  [api => api.saveVendor(vendor), 'POST /finance/vendors', { id: NEW_ID, ...vendor }],
  [api => api.saveVendor({ id: A, ...vendor }), 'POST /finance/vendors', { id: A, ...vendor }],
  [api => api.vendorCategories(), 'GET /finance/vendor-categories'],
  [api => api.saveVendorCategory(vendorCategory), 'POST /finance/vendor-categories', { id: NEW_ID, ...vendorCategory }],
  [api => api.saveVendorCategory({ id: A, ...vendorCategory }), 'POST /finance/vendor-categories', { id: A, ...vendorCategory }],
  [api => api.testSourceRates(A), `GET /finance/tests/${A}/source-rates`],
  [api => api.vendorTestCosts(A), `GET /finance/vendors/${A}/test-costs`],
  [api => api.sourceTestCosts(A), `GET /finance/sources/${A}/test-costs`],
  [api => api.addTestSourceRate(cost), `POST /finance/tests/${A}/source-rates`, cost],
  [api => api.previewRates(rates), 'POST /finance/rate-lists/preview', { rows: rates }],
  [api => api.applyRates(rates), 'POST /finance/rate-lists/apply', { rows: rates }],
  [api => api.vendorOutlabStatement(A, DAYS), 'GET /finance/outlab-statement', { vendorId: A, ...DAYS }],

  [api => api.listFlags(), 'GET /flags', { state: 'all' }],
  [api => api.settleFlag(A, 'Looked into'), `POST /flags/${A}/settle`, { note: 'Looked into' }],

  [api => api.getInvoicingSetup(), 'GET /invoicing/setup'],
  [api => api.savePatientInvoiceChannel(channel), `PUT /invoicing/setup/patient-invoice-channels/${NEW_ID}`, channel],
  [api => api.savePatientInvoiceChannel({ id: A, ...channel }), `PUT /invoicing/setup/patient-invoice-channels/${A}`, channel],
  [api => api.savePatientInvoiceDoctor(doctor), `PUT /invoicing/setup/patient-invoice-doctors/${NEW_ID}`, doctor],
  [api => api.savePatientInvoiceDoctor({ id: A, ...doctor }), `PUT /invoicing/setup/patient-invoice-doctors/${A}`, doctor],
  [api => api.saveTag(tag), `PUT /invoicing/setup/tags/${NEW_ID}`, tag],
  [api => api.saveTag({ id: A, ...tag }), `PUT /invoicing/setup/tags/${A}`, tag],
  [
    api => api.savePaymentMode({ code: 'upi', name: 'UPI', hidden: true, atCounter: false }),
    'PUT /invoicing/setup/payment-modes/upi',
    { code: 'upi', name: 'UPI', hidden: true, atCounter: false },
  ],
  [
    api => api.savePatientInvoiceDiscountReason({ code: 'camp', name: 'Camp', hidden: true }),
    'PUT /invoicing/setup/patient-invoice-discount-reasons/camp',
    { code: 'camp', name: 'Camp', hidden: true },
  ],
  [api => api.setTaxRate(1_825), 'PUT /invoicing/setup/tax-rate', { taxRateBp: 1_825 }],
  [
    api => api.setStaffRoleLimits(A, 1_250, 70_050),
    `PUT /staff-roles/${A}/limits`,
    { discountLimitBp: 1_250, refundLimitPaise: 70_050 },
  ],
  [
    api => api.setStaffRoleLimits(A, 1_250, null),
    `PUT /staff-roles/${A}/limits`,
    { discountLimitBp: 1_250, refundLimitPaise: null },
  ],
  [api => api.listDiscountRequests(), 'GET /invoicing/discount-requests'],
  [api => api.decideDiscount(A, 'approved'), `POST /invoicing/discount-requests/${A}/decision`, { decision: 'approved' }],
  [api => api.decideDiscount(A, 'refused'), `POST /invoicing/discount-requests/${A}/decision`, { decision: 'refused' }],
  [api => api.getClientsSetup(), 'GET /invoicing/clients/setup'],
  [api => api.saveClient(client), `PUT /invoicing/setup/clients/${NEW_ID}`, client],
  [api => api.saveClient({ id: A, ...client }), `PUT /invoicing/setup/clients/${A}`, client],
  [
    api => api.saveRate({ clientId: A, itemKind: 'package', itemId: B, rate: { kind: 'percent-off', basisPoints: 1_250 } }),
    `PUT /invoicing/setup/clients/${A}/rates/package/${B}`,
    { rate: { kind: 'percent-off', basisPoints: 1_250 } },
  ],
  [
    api => api.removeRate({ clientId: A, itemKind: 'package', itemId: B }),
    `DELETE /invoicing/setup/clients/${A}/rates/package/${B}`,
  ],
  [api => api.listClientBalances('2026-02'), 'GET /invoicing/clients', { month: '2026-02' }],
  [api => api.clientDayBook(A, DAYS.from, DAYS.to), `GET /invoicing/clients/${A}`, DAYS],
  [api => api.recordClientPayment(A, payment), `POST /invoicing/clients/${A}/payments`, { id: NEW_ID, ...payment }],
  [api => api.recordClientPayment(A, { id: B, ...payment }), `POST /invoicing/clients/${A}/payments`, { id: B, ...payment }],
  [api => api.clientsOutstanding(), 'GET /invoicing/clients/outstanding'],
  [api => api.recordClientOpeningBalance(A, opening), `POST /invoicing/clients/${A}/openings`, { id: NEW_ID, ...opening }],
  [
    api => api.recordClientOpeningBalance(A, { id: B, ...opening }),
    `POST /invoicing/clients/${A}/openings`,
    { id: B, ...opening },
  ],
  [api => api.voidClientOpeningBalance(A, 'wrong'), `POST /invoicing/clients/openings/${A}/void`, { reason: 'wrong' }],
  [
    api => api.issueClientStatement(A, '2026-02', 'late bills'),
    `POST /invoicing/clients/${A}/statements`,
    { month: '2026-02', reason: 'late bills' },
  ],
  [api => api.clientStatements(A), `GET /invoicing/clients/${A}/statements`],
  [api => api.clientStatement(A), `GET /invoicing/clients/statements/${A}`],

  [api => api.listEquipment(), 'GET /laboratory/equipment'],
  [api => api.saveEquipment(machine), 'POST /laboratory/equipment', machine],
  [api => api.saveEquipment({ id: A, ...machine }), `PATCH /laboratory/equipment/${A}`, machine],
  [api => api.chooseChain(A, B), `POST /laboratory/lab-tests/${A}/choose-chain`, { chosenHeadId: B }],
  [api => api.getReportSetup(), 'GET /report-setup'],
  [api => api.setApprovalMode('manual'), 'PUT /report-setup/approval-mode', { mode: 'manual' }],
  [api => api.setApprovalMode('automatic'), 'PUT /report-setup/approval-mode', { mode: 'automatic' }],
  [
    api => api.setPatientInvoiceReportDepartmentSignatories('BIO', [A, B]),
    'PUT /report-setup/departments/BIO/patient-invoice-report-signatories',
    { departmentCode: 'BIO', patientInvoiceReportSignatoryIds: [A, B] },
  ],
  [api => api.setLetterheadImage('footer', IMAGE), 'PUT /report-setup/letterhead-image', { slot: 'footer', image: IMAGE }],
  [api => api.listLetterheads(), 'GET /report-setup/letterheads'],
  [api => api.getLetterhead(A), `GET /report-setup/letterheads/${A}`],
  [api => api.getLetterheadVersion(A, 7), `GET /report-setup/letterheads/${A}/versions/7`],
  [
    api => api.newLetterhead({ name: 'Festival', from: { letterheadId: A } }),
    'POST /report-setup/letterheads',
    { name: 'Festival', from: { letterheadId: A } },
  ],
  [
    api => api.saveLetterheadDraft(A, letterheadTemplate('centre')),
    `PUT /report-setup/letterheads/${A}/draft`,
    { document: letterheadTemplate('centre') },
  ],
  [api => api.useLetterhead(A), `POST /report-setup/letterheads/${A}/use`],
  [
    api => api.changeLetterhead(A, { name: 'Everyday', hidden: true }),
    `PUT /report-setup/letterheads/${A}`,
    { name: 'Everyday', hidden: true },
  ],
  [api => api.setLetterheadUses({ reports: A, invoices: B }), 'PUT /report-setup/letterhead-uses', { reports: A, invoices: B }],
  [api => api.addLetterheadPicture(IMAGE), 'POST /report-setup/letterhead-pictures', { image: IMAGE }],
  [api => api.letterheadPicture(A), `GET /report-setup/letterhead-pictures/${A}`],
  [api => api.printSampleReport(), 'GET /report-setup'],
];
