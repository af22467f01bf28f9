// The requests of the administration screens. They need a connection, and nothing is stored on this computer.
import {
  type AddTestSourceRateRequest,
  type ApprovalMode,
  analyteSchema,
  type CashLedgerQuery,
  type CatalogTestDefaultSourceRequest,
  type CatalogTestSaveRequest,
  type ClientOpeningBalanceRequest,
  type ClientPaymentRequest,
  type CompanyAdminCreateRequest,
  cashLedgerSchema,
  cashMismatchSchema,
  catalogTestDetailSchema,
  catalogTestSchema,
  catalogTestUpdateReviewSchema,
  clientBalanceSchema,
  clientDayBookSchema,
  clientReportSchema,
  clientStatementSchema,
  clientsSetupSchema,
  closedMonthSchema,
  collectionStatementSchema,
  companyLabSchema,
  companySchema,
  type DayRangeQuery,
  type Decision,
  dayBookReportSchema,
  decisionSchema,
  departmentSalesSchema,
  departmentSchema,
  discountRequestSchema,
  discountsAndRefundsSchema,
  type EnableRequest,
  equipmentSchema,
  type Image,
  type InstantRangeQuery,
  type IssueStatementRequest,
  invoicingSetupSchema,
  type LetterheadChangeRequest,
  type LetterheadDraftRequest,
  type LetterheadImageRequest,
  type LetterheadUsesRequest,
  type LoginCreateRequest,
  labComputerActivationCodeResponseSchema,
  labComputerListSchema,
  labTestChainChosenSchema,
  letterheadDetailSchema,
  letterheadListSchema,
  letterheadPictureSchema,
  letterheadVersionSchema,
  masterOfferSchema,
  moneyMonthSchema,
  type NewLetterheadRequest,
  outlabCostsSchema,
  outstandingReportSchema,
  type PackageRequest,
  type PatientInvoiceReportSignatoryCreateRequest,
  type PatientInvoiceReportSignatoryUpdateRequest,
  type PriceListRequest,
  packageSchema,
  paidOutSchema,
  passwordResetResponseSchema,
  patientInvoiceDoctorReportSchema,
  patientInvoiceReportSignatoryStaffSchema,
  patientInvoiceReportSignatorySummarySchema,
  priceAndCostSchema,
  priceListAnswerSchema,
  type RateListRequest,
  type ReviewDecision,
  type RulesSaveRequest,
  rateListAnswerSchema,
  reportSetupSchema,
  type SalesQuery,
  type SaveClientRequest,
  type SaveEquipmentRequest,
  type SavePatientInvoiceChannelRequest,
  type SavePatientInvoiceDiscountReasonRequest,
  type SavePatientInvoiceDoctorRequest,
  type SavePaymentModeRequest,
  type SaveRateRequest,
  type SaveTagRequest,
  type SaveVendorCategoryRequest,
  type SaveVendorRequest,
  type SaveVoucherEntryCategoryRequest,
  type SetStaffRoleLimitsRequest,
  type SettingsRequest,
  type SourceRef,
  type StaffAddToLabRequest,
  type StaffCreateRequest,
  type StaffRoleCreateRequest,
  type StaffRoleUpdateRequest,
  type StaffUpdateRequest,
  salesSummarySchema,
  savedCategorySchema,
  savedVendorCategorySchema,
  savedVendorSchema,
  serverFlagSchema,
  settingsResponseSchema,
  staffRoleLimitsAnswerSchema,
  staffRoleSummarySchema,
  staffSummarySchema,
  testReportSchema,
  testSourceRateLineSchema,
  turnaroundReportSchema,
  type VendorOutlabStatementQuery,
  vendorBalanceSchema,
  vendorOutlabStatementSchema,
  vendorTabSchema,
  vendorTestCostSchema,
} from '@orvane/contracts';
import { z } from 'zod';
import { AdminRequests } from './admin-requests.ts';
import { path } from './http.ts';
import { get, patch, post, put, queryOf, remove } from './requests.ts';

/**
 * The schema of a list whose items all have to fit `schema`: parsing fails as a whole if one item
 * doesn't. Being generic, it keeps the item type for the results of the methods below.
 */
const list = <Schema extends z.ZodType>(schema: Schema) => z.array(schema);

type TestContent = CatalogTestSaveRequest['content'];
/**
 * The role's id is left out because `setStaffRoleLimits` sends it in the path.
 */
type RoleLimits = Omit<SetStaffRoleLimitsRequest, 'staffRoleId'>;
type ItemKind = SaveRateRequest['itemKind'];

/**
 * Saves one record of the setup under the id in the path. The record's own `id` is taken out of
 * the body, so the path alone decides what is saved, even if the two differ. For example, kind
 * `tags` with `{ id, name: 'VIP', hidden: false }` puts `{ name: 'VIP', hidden: false }` to
 * `/invoicing/setup/tags/<id>`. The parameter type mentions only `id`, so the fields of a record
 * are checked by the signatures of the calling methods, not here.
 */
const putInSetup = (kind: string, id: string, { id: _, ...record }: { id?: string | undefined }) =>
  put(path('invoicing', 'setup', kind, id), record);

/**
 * The address of one rate, made of the client, the kind of item and the item. `saveRate` and
 * `removeRate` share it, so that a rate is removed from the same place where it was saved.
 */
const rateOf = (clientId: string, itemKind: ItemKind, itemId: string) =>
  path('invoicing', 'setup', 'clients', clientId, 'rates', itemKind, itemId);

/**
 * Each field is a function that the base class makes from a small request builder. A caller passes
 * the session first and the builder's arguments after it: `renameLab('session', id, 'Beach')` runs
 * the builder with `id` and `'Beach'`, which gives a PUT of `{"name":"Beach"}` to
 * `/company/labs/<id>`, and the answer is then parsed with `companyLabSchema`. With `reads`, an
 * answer that is missing or doesn't fit the schema is an error, so use `acts` for requests that
 * are answered without data. Values from a caller belong in `path` or `queryOf`, which encode
 * them.
 */
export class HttpAdminServer extends AdminRequests {
  listStaff = this.reads(list(staffSummarySchema), () => get('/staff'));
  createStaff = this.reads(staffSummarySchema, (staff: StaffCreateRequest) => post('/staff', staff));
  updateStaff = this.reads(staffSummarySchema, (id: string, changes: StaffUpdateRequest) => patch(path('staff', id), changes));
  /**
   * Built with `acts`, so no staff record comes back, unlike from `updateStaff`. A screen that
   * shows the person's state has to read it again, for example with `listStaff`.
   */
  deactivateStaff = this.acts((id: string, reason: string) => post(path('staff', id, 'deactivate'), { reason }));
  reactivateStaff = this.acts((id: string, reason: string) => post(path('staff', id, 'reactivate'), { reason }));
  /**
   * The login is added to a person who already has an id, so `createStaff` or another source of
   * that id comes first. The answer is the person's summary, not the login.
   */
  createLogin = this.reads(staffSummarySchema, (id: string, login: LoginCreateRequest) =>
    post(path('staff', id, 'login'), login),
  );
  resetPassword = this.reads(passwordResetResponseSchema, (id: string, reason: string) =>
    post(path('staff', id, 'password'), { reason }),
  );
  addStaffToLab = this.reads(staffSummarySchema, (person: StaffAddToLabRequest) => post('/staff/lab-memberships', person));
  /**
   * The staff id is the only argument, and neither the path nor a body names a lab.
   */
  removeStaffFromLab = this.acts((id: string) => remove(path('staff', id, 'lab-membership')));

  listStaffRoles = this.reads(list(staffRoleSummarySchema), () => get('/staff-roles'));
  createRole = this.reads(staffRoleSummarySchema, (role: StaffRoleCreateRequest) => post('/staff-roles', role));
  updateStaffRole = this.reads(staffRoleSummarySchema, (id: string, changes: StaffRoleUpdateRequest) =>
    patch(path('staff-roles', id), changes),
  );
  deleteStaffRole = this.acts((id: string) => remove(path('staff-roles', id)));
  /**
   * The answer has its own schema instead of the role summary that `updateStaffRole` returns, so
   * the two results can't replace each other.
   */
  setStaffRoleLimits = this.reads(staffRoleLimitsAnswerSchema, (id: string, limits: RoleLimits) =>
    put(path('staff-roles', id, 'limits'), limits),
  );

  getCompany = this.reads(companySchema, () => get('/company'));
  createLab = this.reads(companyLabSchema, (name: string) => post('/company/labs', { name }));
  renameLab = this.reads(companyLabSchema, (id: string, name: string) => put(path('company', 'labs', id), { name }));
  addCompanyAdmin = this.reads(passwordResetResponseSchema, (admin: CompanyAdminCreateRequest) =>
    post('/company/company-admins', admin),
  );
  resetCompanyAdminPassword = this.reads(passwordResetResponseSchema, (staffId: string, reason: string) =>
    post(path('company', 'company-admins', staffId, 'password'), { reason }),
  );
  /**
   * The wanted state selects the last part of the path, and the reason is optional. A reason of
   * only spaces counts as none and gives the body `{}`, while `' back '` is sent as typed, with
   * its spaces, because `trim` is used only for the check.
   */
  setCompanyAdminActive = this.acts((staffId: string, active: boolean, reason: string) =>
    post(path('company', 'company-admins', staffId, active ? 'reactivate' : 'deactivate'), reason.trim() ? { reason } : {}),
  );

  listLabComputers = this.reads(labComputerListSchema, () => get('/lab-computers'));
  createLabComputerActivationCode = this.reads(labComputerActivationCodeResponseSchema, () =>
    post('/lab-computers/activation-codes', {}),
  );
  blockLabComputer = this.acts((id: string, reason: string) => post(path('lab-computers', id, 'block'), { reason }));
  unblockLabComputer = this.acts((id: string) => post(path('lab-computers', id, 'unblock')));
  retireLabComputer = this.acts((id: string) => post(path('lab-computers', id, 'retire')));
  /**
   * A null code is sent as `{"code":null}`. Don't turn it into undefined, because JSON would then
   * leave the property out and the request would no longer say that there is no code.
   */
  setInvoiceCode = this.acts((id: string, code: string | null) => put(path('lab-computers', id, 'code'), { code }));

  getSettings = this.reads(settingsResponseSchema, () => get('/settings'));
  saveSettings = this.reads(settingsResponseSchema, (settings: SettingsRequest) => put('/settings', settings));
  /**
   * As with `setInvoiceCode`, null is sent explicitly. The answer is the complete settings, in the
   * same form as from `getSettings`, so a caller can replace its copy with it.
   */
  setLabLogo = this.reads(settingsResponseSchema, (image: Image | null) => put('/settings/logo', { image }));
  listPatientInvoiceReportSignatories = this.reads(list(patientInvoiceReportSignatorySummarySchema), () =>
    get('/patient-invoice-report-signatories'),
  );
  listPatientInvoiceReportSignatoryStaff = this.reads(list(patientInvoiceReportSignatoryStaffSchema), () =>
    get('/patient-invoice-report-signatories/staff'),
  );
  createPatientInvoiceReportSignatory = this.reads(
    patientInvoiceReportSignatorySummarySchema,
    (signatory: PatientInvoiceReportSignatoryCreateRequest) => post('/patient-invoice-report-signatories', signatory),
  );
  updatePatientInvoiceReportSignatory = this.reads(
    patientInvoiceReportSignatorySummarySchema,
    (id: string, changes: PatientInvoiceReportSignatoryUpdateRequest) =>
      patch(path('patient-invoice-report-signatories', id), changes),
  );

  /**
   * An empty search text becomes null, which `queryOf` leaves out: `''` asks for `/catalog/master`
   * and `'iron study'` for `/catalog/master?q=iron+study`. A text of only spaces isn't empty and
   * is sent.
   */
  searchMaster = this.reads(list(masterOfferSchema), (q: string) => get(`/catalog/master${queryOf({ q: q || null })}`));
  enable = this.reads(catalogTestSchema, (offer: EnableRequest) => post('/catalog/tests/enable', offer));
  listCatalogTests = this.reads(list(catalogTestSchema), () => get('/catalog/tests'));
  getCatalogTest = this.reads(catalogTestDetailSchema, (id: string) => get(path('catalog', 'tests', id)));
  /**
   * Without a `defaultSource`, the property is undefined and so is missing from the JSON body. The
   * price is a separate argument because it isn't part of the test's content.
   */
  createCatalogTest = this.reads(catalogTestSchema, (content: TestContent, pricePaise: number, defaultSource?: SourceRef) =>
    post('/catalog/tests', { content, pricePaise, defaultSource }),
  );
  /**
   * Content and price are sent together, so a caller that changes just one of them has to pass the
   * current value of the other. The default source isn't part of this request and is changed with
   * `setCatalogTestDefaultSource`.
   */
  updateCatalogTest = this.reads(catalogTestSchema, (id: string, content: TestContent, pricePaise: number) =>
    put(path('catalog', 'tests', id), { content, pricePaise }),
  );
  /**
   * Sends the wanted state instead of a request to switch, so repeating the call asks for the same
   * state again. Here the state is in the body, whereas `setCompanyAdminActive` has it in the
   * path.
   */
  setTestActive = this.reads(catalogTestSchema, (id: string, active: boolean) =>
    post(path('catalog', 'tests', id, 'active'), { active }),
  );
  setCatalogTestDefaultSource = this.reads(catalogTestSchema, (id: string, source: CatalogTestDefaultSourceRequest) =>
    put(path('catalog', 'tests', id, 'default-source'), source),
  );
  previewPrices = this.reads(priceListAnswerSchema, (prices: PriceListRequest) => post('/catalog/tests/prices/preview', prices));
  /**
   * Takes the same request as `previewPrices` and gives the same kind of answer. Nothing in it
   * refers to an earlier preview, so the caller has to pass the very list that was previewed. If
   * the list is edited in between, the edited prices are what gets applied.
   */
  applyPrices = this.reads(priceListAnswerSchema, (prices: PriceListRequest) => post('/catalog/tests/prices/apply', prices));
  listPackages = this.reads(list(packageSchema), () => get('/catalog/packages'));
  createPackage = this.reads(packageSchema, (created: PackageRequest) => post('/catalog/packages', created));
  updatePackage = this.reads(packageSchema, (id: string, changed: PackageRequest) =>
    put(path('catalog', 'packages', id), changed),
  );
  listCatalogTestUpdateReviews = this.reads(list(catalogTestUpdateReviewSchema), () => get('/catalog/reviews'));
  /**
   * A review is addressed by the id of its catalog test, not by an id of its own. The answer is
   * the test, so the list from `listCatalogTestUpdateReviews` has to be read again or adjusted by
   * the caller.
   */
  confirmCatalogTestUpdateReview = this.reads(catalogTestSchema, (catalogTestId: string, decision: ReviewDecision) =>
    post(path('catalog', 'reviews', catalogTestId), decision),
  );
  /**
   * The version is sent along, so that the request says which update is dismissed and not merely
   * for which test.
   */
  dismissCatalogTestUpdateReview = this.reads(catalogTestSchema, (catalogTestId: string, toVersion: number) =>
    post(path('catalog', 'reviews', catalogTestId, 'dismiss'), { toVersion }),
  );
  /**
   * The rule's id is enough to address it, but the answer is the whole test that comes back from
   * the other changes to a test, so a caller can treat the results alike.
   */
  verifyRule = this.reads(catalogTestSchema, (ruleId: string, confirmAssumed: boolean) =>
    post(path('catalog', 'rules', ruleId, 'verify'), { confirmAssumed }),
  );
  /**
   * Addresses the rules of one parameter within one test. The code is part of the path and goes
   * through `path`, so a slash in it can't lead to another address.
   */
  saveRules = this.reads(catalogTestSchema, (testId: string, parameterCode: string, rules: RulesSaveRequest) =>
    put(path('catalog', 'tests', testId, 'parameters', parameterCode, 'rules'), rules),
  );
  listDepartments = this.reads(list(departmentSchema), () => get('/catalog/departments'));
  listAnalytes = this.reads(list(analyteSchema), () => get('/catalog/analytes'));

  listEquipment = this.reads(list(equipmentSchema), () => get('/laboratory/equipment'));
  createEquipment = this.reads(equipmentSchema, (equipment: SaveEquipmentRequest) => post('/laboratory/equipment', equipment));
  /**
   * Although this is a PATCH, its type is the one that `createEquipment` uses, so whatever that
   * type requires for a new piece of equipment has to be passed here too.
   */
  saveEquipment = this.reads(equipmentSchema, (id: string, changes: SaveEquipmentRequest) =>
    patch(path('laboratory', 'equipment', id), changes),
  );
  previewRates = this.reads(rateListAnswerSchema, (rates: RateListRequest) => post('/finance/rate-lists/preview', rates));
  /**
   * Works like `applyPrices`: the rates are sent again in full, with no reference to what
   * `previewRates` answered.
   */
  applyRates = this.reads(rateListAnswerSchema, (rates: RateListRequest) => post('/finance/rate-lists/apply', rates));
  testSourceRates = this.reads(list(testSourceRateLineSchema), (testId: string) =>
    get(path('finance', 'tests', testId, 'source-rates')),
  );
  vendorTestCosts = this.reads(list(vendorTestCostSchema), (vendorId: string) =>
    get(path('finance', 'vendors', vendorId, 'test-costs')),
  );
  sourceTestCosts = this.reads(list(vendorTestCostSchema), (sourceId: string) =>
    get(path('finance', 'sources', sourceId, 'test-costs')),
  );
  /**
   * The test's id is sent both in the path and in the body. Both come from the same object, so
   * they can't differ.
   */
  addTestSourceRate = this.reads(testSourceRateLineSchema, (rate: AddTestSourceRateRequest) =>
    post(path('finance', 'tests', rate.testId, 'source-rates'), rate),
  );

  /**
   * The saves from here to `setTaxRate` answer with the same complete setup as this request. A
   * caller can therefore replace its copy with the answer instead of merging the saved record into
   * it.
   */
  getInvoicingSetup = this.reads(invoicingSetupSchema, () => get('/invoicing/setup'));
  savePatientInvoiceChannel = this.reads(invoicingSetupSchema, (id: string, channel: SavePatientInvoiceChannelRequest) =>
    putInSetup('patient-invoice-channels', id, channel),
  );
  savePatientInvoiceDoctor = this.reads(invoicingSetupSchema, (id: string, doctor: SavePatientInvoiceDoctorRequest) =>
    putInSetup('patient-invoice-doctors', id, doctor),
  );
  saveTag = this.reads(invoicingSetupSchema, (id: string, tag: SaveTagRequest) => putInSetup('tags', id, tag));
  /**
   * A payment mode is identified by its code, which a user may type, so `path` matters here: `a/b`
   * becomes `a%2Fb`, and an empty code, `.` or `..` is refused before anything is sent. Unlike the
   * id in `putInSetup`, the code also stays in the body.
   */
  savePaymentMode = this.reads(invoicingSetupSchema, (mode: SavePaymentModeRequest) =>
    put(path('invoicing', 'setup', 'payment-modes', mode.code), mode),
  );
  savePatientInvoiceDiscountReason = this.reads(invoicingSetupSchema, (reason: SavePatientInvoiceDiscountReasonRequest) =>
    put(path('invoicing', 'setup', 'patient-invoice-discount-reasons', reason.code), reason),
  );
  setTaxRate = this.reads(invoicingSetupSchema, (taxRateBp: number) => put('/invoicing/setup/tax-rate', { taxRateBp }));
  listDiscountRequests = this.reads(list(discountRequestSchema), () => get('/invoicing/discount-requests'));
  /**
   * The discount request has no id of its own here and is found by its patient invoice.
   */
  decideDiscount = this.reads(decisionSchema, (patientInvoiceId: string, decision: Decision['decision']) =>
    post(path('invoicing', 'discount-requests', patientInvoiceId, 'decision'), { decision }),
  );

  getClientsSetup = this.reads(clientsSetupSchema, () => get('/invoicing/clients/setup'));
  /**
   * The record is saved under `/invoicing/setup/clients`, while `getClientsSetup` reads from
   * `/invoicing/clients/setup`. The answer is the clients' setup, not the setup that the other
   * users of `putInSetup` return.
   */
  saveClient = this.reads(clientsSetupSchema, (id: string, client: SaveClientRequest) => putInSetup('clients', id, client));
  saveRate = this.reads(
    clientsSetupSchema,
    (clientId: string, itemKind: ItemKind, itemId: string, rate: SaveRateRequest['rate']) =>
      put(rateOf(clientId, itemKind, itemId), { rate }),
  );
  /**
   * This is a DELETE that answers with data, so it uses `reads` and not `acts` like the other
   * removals. The answer is the clients' setup without a further request.
   */
  removeRate = this.reads(clientsSetupSchema, (clientId: string, itemKind: ItemKind, itemId: string) =>
    remove(rateOf(clientId, itemKind, itemId)),
  );
  listClientBalances = this.reads(list(clientBalanceSchema), (month: string) => get(`/invoicing/clients${queryOf({ month })}`));
  /**
   * A null bound is left out: with only `to` set, the URL ends in `?to=2026-11-08`, and with
   * neither it has no question mark. The query is added after `path` has run, because `path` would
   * encode the question mark as part of a segment.
   */
  clientDayBook = this.reads(clientDayBookSchema, (clientId: string, from: string | null, to: string | null) =>
    get(path('invoicing', 'clients', clientId) + queryOf({ from, to })),
  );
  recordClientPayment = this.reads(clientBalanceSchema, (clientId: string, payment: ClientPaymentRequest) =>
    post(path('invoicing', 'clients', clientId, 'payments'), payment),
  );
  /**
   * The last word stands where `clientDayBook` has the client's id. The same is true of `setup` in
   * `getClientsSetup`, so neither word could serve as a client's id.
   */
  clientsOutstanding = this.reads(outstandingReportSchema, () => get('/invoicing/clients/outstanding'));
  recordClientOpeningBalance = this.reads(clientBalanceSchema, (clientId: string, opening: ClientOpeningBalanceRequest) =>
    post(path('invoicing', 'clients', clientId, 'openings'), opening),
  );
  /**
   * Takes the id of the opening balance, not of the client, although the answer is the client's
   * balance. Both ids are strings, so the compiler doesn't notice if they are mixed up.
   */
  voidClientOpeningBalance = this.reads(clientBalanceSchema, (openingId: string, reason: string) =>
    post(path('invoicing', 'clients', 'openings', openingId, 'void'), { reason }),
  );
  issueClientStatement = this.reads(clientStatementSchema, (clientId: string, statement: IssueStatementRequest) =>
    post(path('invoicing', 'clients', clientId, 'statements'), statement),
  );
  clientStatements = this.reads(list(clientStatementSchema), (clientId: string) =>
    get(path('invoicing', 'clients', clientId, 'statements')),
  );
  /**
   * Needs only the statement's id, whereas `clientStatements` and `issueClientStatement` take the
   * client's.
   */
  clientStatement = this.reads(clientStatementSchema, (statementId: string) =>
    get(path('invoicing', 'clients', 'statements', statementId)),
  );

  getReportSetup = this.reads(reportSetupSchema, () => get('/report-setup'));
  setApprovalMode = this.reads(reportSetupSchema, (mode: ApprovalMode) => put('/report-setup/approval-mode', { mode }));
  /**
   * The ids are sent as one list in the given order, with nothing to mark an addition or a
   * removal, so pass the complete list. The department's code is in the path and again in the
   * body, both from the same argument.
   */
  setPatientInvoiceReportDepartmentSignatories = this.reads(
    reportSetupSchema,
    (departmentCode: string, patientInvoiceReportSignatoryIds: string[]) =>
      put(path('report-setup', 'departments', departmentCode, 'patient-invoice-report-signatories'), {
        departmentCode,
        patientInvoiceReportSignatoryIds,
      }),
  );
  /**
   * The slot says which image is meant, and a null image is sent as null, so the slot is named
   * even when there is no picture for it.
   */
  setLetterheadImage = this.reads(reportSetupSchema, (slot: LetterheadImageRequest['slot'], image: Image | null) =>
    put('/report-setup/letterhead-image', { slot, image }),
  );
  listLetterheads = this.reads(letterheadListSchema, () => get('/report-setup/letterheads'));
  getLetterhead = this.reads(letterheadDetailSchema, (id: string) => get(path('report-setup', 'letterheads', id)));
  /**
   * `path` gets text segments, so the number is converted first: version 3 is read from
   * `.../versions/3`.
   */
  getLetterheadVersion = this.reads(letterheadVersionSchema, (id: string, n: number) =>
    get(path('report-setup', 'letterheads', id, 'versions', String(n))),
  );
  newLetterhead = this.reads(letterheadDetailSchema, (letterhead: NewLetterheadRequest) =>
    post('/report-setup/letterheads', letterhead),
  );
  saveLetterheadDraft = this.reads(letterheadDetailSchema, (id: string, document: LetterheadDraftRequest['document']) =>
    put(path('report-setup', 'letterheads', id, 'draft'), { document }),
  );
  /**
   * Sends no document, so edits that exist only on the screen aren't part of this request. They
   * have to be sent with `saveLetterheadDraft` first, and that call has to finish before this one
   * starts.
   */
  useLetterhead = this.reads(letterheadDetailSchema, (id: string) => post(path('report-setup', 'letterheads', id, 'use')));
  changeLetterhead = this.reads(letterheadDetailSchema, (id: string, changes: LetterheadChangeRequest) =>
    put(path('report-setup', 'letterheads', id), changes),
  );
  /**
   * Answers with the list of letterheads, not with the details of one as the changes above do, so
   * the result belongs in the place of `listLetterheads`.
   */
  setLetterheadUses = this.reads(letterheadListSchema, (uses: LetterheadUsesRequest) =>
    put('/report-setup/letterhead-uses', uses),
  );
  addLetterheadPicture = this.reads(letterheadPictureSchema, (image: Image) =>
    post('/report-setup/letterhead-pictures', { image }),
  );
  /**
   * The answer is the picture's bytes, not JSON, so there is no schema. The result is the media
   * type and the content in base64, such as `{ type: 'image/jpeg', base64 }`. A type like
   * `image/svg+xml` and a response that breaks off are both errors, so a caller never gets part of
   * a picture.
   */
  letterheadPicture = this.readsPicture((id: string) => get(path('report-setup', 'letterhead-pictures', id)));

  listServerFlags = this.reads(list(serverFlagSchema), () => get('/flags?state=all'));
  /**
   * Answers with the flag itself, so a caller can replace that entry in the list from
   * `listServerFlags` without reading all of them again.
   */
  settleServerFlag = this.reads(serverFlagSchema, (flagId: string, note: string) =>
    post(path('flags', flagId, 'settle'), { note }),
  );
  chooseLabTestChain = this.reads(labTestChainChosenSchema, (labTestId: string, chosenHeadId: string) =>
    post(path('laboratory', 'lab-tests', labTestId, 'choose-chain'), { chosenHeadId }),
  );

  dayBook = this.reads(dayBookReportSchema, (range: DayRangeQuery) => get(`/finance/day-book${queryOf(range)}`));
  months = this.reads(list(moneyMonthSchema), () => get('/finance/months'));
  closedMonth = this.reads(closedMonthSchema, (month: string) => get(path('finance', 'months', month)));
  /**
   * The month is in the path and no body is passed. The answer has the form of an entry in
   * `months`, not the one that `closedMonth` reads, so a screen that shows a closed month in
   * detail needs that second request.
   */
  closeMonth = this.reads(moneyMonthSchema, (month: string) => post(path('finance', 'months', month, 'close')));
  /**
   * Takes a range of another type than the day ranges around it, so a range kept for those reports
   * can't simply be passed on.
   */
  collectionStatement = this.reads(collectionStatementSchema, (range: InstantRangeQuery) =>
    get(`/finance/collection-statement${queryOf(range)}`),
  );
  sales = this.reads(salesSummarySchema, (query: SalesQuery) => get(`/finance/sales${queryOf(query)}`));
  patientInvoiceDoctors = this.reads(patientInvoiceDoctorReportSchema, (range: DayRangeQuery) =>
    get(`/finance/performance/patient-invoice-doctors${queryOf(range)}`),
  );
  clients = this.reads(clientReportSchema, (range: DayRangeQuery) => get(`/finance/performance/clients${queryOf(range)}`));
  tests = this.reads(testReportSchema, (range: DayRangeQuery) => get(`/finance/performance/tests${queryOf(range)}`));
  turnaround = this.reads(turnaroundReportSchema, (range: DayRangeQuery) => get(`/finance/turnaround${queryOf(range)}`));
  cashMismatches = this.reads(list(cashMismatchSchema), (range: DayRangeQuery) =>
    get(`/finance/cash-mismatches${queryOf(range)}`),
  );
  cashLedger = this.reads(cashLedgerSchema, (query: CashLedgerQuery) => get(`/finance/cash-ledger${queryOf(query)}`));
  vendors = this.reads(list(vendorBalanceSchema), () => get('/finance/vendors'));
  /**
   * The vendor's id goes through `path` and the range through `queryOf`, joined in this order for
   * the same reason as in `clientDayBook`.
   */
  vendorTab = this.reads(vendorTabSchema, (id: string, range: DayRangeQuery) =>
    get(path('finance', 'vendors', id) + queryOf(range)),
  );
  /**
   * Unlike the saves through `putInSetup`, this one and the two vendor saves below post to a fixed
   * path. If an existing entry is meant, only the body can say so.
   */
  saveCategory = this.reads(savedCategorySchema, (category: SaveVoucherEntryCategoryRequest) =>
    post('/finance/voucher-entry-categories', category),
  );
  saveVendor = this.reads(savedVendorSchema, (vendor: SaveVendorRequest) => post('/finance/vendors', vendor));
  vendorCategories = this.reads(list(savedVendorCategorySchema), () => get('/finance/vendor-categories'));
  saveVendorCategory = this.reads(savedVendorCategorySchema, (category: SaveVendorCategoryRequest) =>
    post('/finance/vendor-categories', category),
  );
  vendorOutlabStatement = this.reads(vendorOutlabStatementSchema, (query: VendorOutlabStatementQuery) =>
    get(`/finance/outlab-statement${queryOf(query)}`),
  );
  /**
   * This report and those below it take the same type of range, so a screen can keep one range and
   * pass it to each of them. No figures are calculated here: they come from the answer as its
   * schema parses them.
   */
  priceAndCost = this.reads(priceAndCostSchema, (range: DayRangeQuery) =>
    get(`/finance/reports/price-and-cost${queryOf(range)}`),
  );
  discountsAndRefunds = this.reads(discountsAndRefundsSchema, (range: DayRangeQuery) =>
    get(`/finance/reports/discounts-and-refunds${queryOf(range)}`),
  );
  outlabCosts = this.reads(outlabCostsSchema, (range: DayRangeQuery) => get(`/finance/reports/outlab-costs${queryOf(range)}`));
  departmentSales = this.reads(departmentSalesSchema, (range: DayRangeQuery) =>
    get(`/finance/reports/departments${queryOf(range)}`),
  );
  paidOut = this.reads(paidOutSchema, (range: DayRangeQuery) => get(`/finance/reports/paid-out${queryOf(range)}`));
}
