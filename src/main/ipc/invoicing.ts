/*
 * Answers the window's requests about invoices, payments, clients and their setup. Each row joins
 * a payload schema and the permissions concerned with a short function that passes the checked
 * values on. Front desk rows work on `core`, which holds this computer's data, while setup and
 * client rows call the server with the user's token. The last rows make an invoice PDF and give it
 * to the patient through `printed`, `saved` or `sent`.
 */
import {
  removeRateRequestSchema,
  saveClientRequestSchema,
  savePatientInvoiceChannelRequestSchema,
  savePatientInvoiceDiscountReasonRequestSchema,
  savePatientInvoiceDoctorRequestSchema,
  savePaymentModeRequestSchema,
  saveRateRequestSchema,
  saveTagRequestSchema,
  setTaxRateRequestSchema,
} from '@orvane/contracts';
import { DomainError, hasAnyPermission, PERMISSION_SETS } from '@orvane/domain';
import type { HeldInvoicingSetup, invoicing } from '@orvane/requests';
import { printed, saved, sent } from './giving-documents.ts';
import { createDocumentContext, makePatientInvoice } from './made-documents.ts';
import {
  cancelPatientInvoiceSchema,
  clientOnlySchema,
  clientOpeningBalanceSchema,
  clientPaymentSchema,
  dayBookSchema,
  decideSchema,
  draftSchema,
  findItemsSchema,
  givePatientRefundSchema,
  invoiceCodeSchema,
  issueStatementSchema,
  listPatientInvoicesSchema,
  monthSchema,
  staffRoleLimitsSchema,
  takePatientPaymentSchema,
  voidOpeningSchema,
} from './payloads/invoicing.ts';
import { patientInvoiceSendSchema } from './payloads/laboratory.ts';
import { idSchema, noPayload, patientInvoiceOnlySchema } from './payloads/shared.ts';
import { admin, counter, lab, onServer, type Rows } from './row.ts';

/**
 * Some rows combine several of these sets by spreading them into one list. A right from any of the
 * sets is then enough, so code that needs one particular right has to check it again inside the
 * row, as `invoicingSetup` and `invoicingPlace` do.
 */
const {
  approvals,
  clients,
  clientSetup,
  expenses,
  invoices,
  labComputers,
  patientInvoicePrinters,
  patientInvoices,
  patientPayments,
  reportPrinters,
  settings,
  staffRoles,
} = PERMISSION_SETS;

export const invoicingRows: Rows<typeof invoicing> = {
  // Requests of the front desk, available offline
  invoicingSetup: counter(
    noPayload,
    [...invoices, ...patientPayments, ...expenses],
    'read',
    async (_, core, __, permissions): Promise<HeldInvoicingSetup | null> => {
      // This is null if the computer has no setup yet, and the window then gets that null
      // unchanged.
      const setup = await core.invoicing.setup();
      // A user may have come in through the rights for invoices or payments alone. That user gets
      // the setup without `officePaymentModes`.
      if (!setup || !hasAnyPermission(permissions, expenses)) return setup;
      // `setup` has only the payment modes of the front desk. Expenses and income can also use others, such as bank transfer.
      const whole = await core.documents.invoicingSetup();
      // If the full setup can't be found, the front desk's modes stand in for it, so a user with
      // the right to expenses gets a list in either case.
      return { ...setup, officePaymentModes: whole?.paymentModes ?? setup.paymentModes };
    },
  ),
  // Every user may read these values. The two limits are the user's own, and all screens need the lab's time zone.
  invoicingLimits: counter(noPayload, null, 'read', (_, __, { discountLimitBp, refundLimitPaise, timeZone }) => ({
    discountLimitBp,
    refundLimitPaise,
    timeZone,
  })),
  invoicingCompleteFrom: counter(noPayload, null, 'read', (_, core, { timeZone }) => core.lab.completeFrom({ timeZone })),
  invoicingFindItems: counter(findItemsSchema, [...invoices, ...clients], 'read', ({ query }, core, ctx) =>
    core.invoicing.findItems(ctx, query),
  ),
  invoicingQuote: counter(draftSchema, invoices, 'read', (draft, core, ctx) => core.invoicing.quote(ctx, draft)),
  invoicingPlace: counter(draftSchema, invoices, 'write', (draft, core, ctx, permissions) => {
    // The row itself only asks for the right to invoices, but a draft can carry payments too. The
    // check comes before `place`, so a draft with one payment from a user without the payment
    // right is refused as a whole and no unpaid invoice is left behind. A draft with an empty
    // payment list needs no further right.
    if (draft.patientPayments.length > 0 && !hasAnyPermission(permissions, patientPayments)) {
      throw new DomainError('PATIENT_PAYMENTS_FORBIDDEN', 'Taking payments needs a right of its own.');
    }
    return core.invoicing.place(ctx, draft);
  }),
  invoicingList: counter(listPatientInvoicesSchema, patientInvoices, 'read', (query, core, ctx) =>
    core.invoicing.list(ctx, query),
  ),
  // People who print reports must see how much is still owed, so they may read the invoice too.
  invoicingGet: counter(idSchema, [...patientInvoices, ...reportPrinters], 'read', ({ id }, core, ctx) =>
    core.invoicing.get(ctx, id),
  ),
  invoicingTakePatientPayment: counter(takePatientPaymentSchema, patientPayments, 'write', (payment, core, ctx) =>
    core.invoicing.takePatientPayment(ctx, payment),
  ),
  invoicingGivePatientRefund: counter(givePatientRefundSchema, patientPayments, 'write', (refund, core, ctx) =>
    core.invoicing.givePatientRefund(ctx, refund),
  ),
  invoicingCancel: counter(cancelPatientInvoiceSchema, invoices, 'write', (cancelled, core, ctx) =>
    core.invoicing.cancel(ctx, cancelled),
  ),

  // Requests for the invoicing setup on the server. A record without an id is new.
  invoicingAdminSetup: onServer(noPayload, settings, (server, token) => server.getInvoicingSetup(token)),
  invoicingSavePatientInvoiceChannel: admin(savePatientInvoiceChannelRequestSchema, settings, ({ id, ...channel }, core) => {
    // The id is chosen outside the callback. If the callback ran more than once for this request,
    // it would send the same id each time. A new request without an id gets another one, though,
    // so sending the form twice isn't recognised as a repeat here.
    const channelId = id ?? core.newId();
    return core.admin((server, token) => server.savePatientInvoiceChannel(token, channelId, channel));
  }),
  invoicingSavePatientInvoiceDoctor: admin(savePatientInvoiceDoctorRequestSchema, settings, ({ id, ...doctor }, core) => {
    // The id is split from the other fields because the server takes it as an argument of its own.
    // As above, it is fixed before the server is called.
    const doctorId = id ?? core.newId();
    return core.admin((server, token) => server.savePatientInvoiceDoctor(token, doctorId, doctor));
  }),
  invoicingSaveTag: admin(saveTagRequestSchema, settings, ({ id, ...tag }, core) => {
    // An existing tag keeps its id, so the server gets the changed fields under the same id as
    // before.
    const tagId = id ?? core.newId();
    return core.admin((server, token) => server.saveTag(token, tagId, tag));
  }),
  invoicingSavePaymentMode: onServer(savePaymentModeRequestSchema, settings, (server, token, mode) =>
    server.savePaymentMode(token, mode),
  ),
  invoicingSavePatientInvoiceDiscountReason: onServer(
    savePatientInvoiceDiscountReasonRequestSchema,
    settings,
    (server, token, reason) => server.savePatientInvoiceDiscountReason(token, reason),
  ),
  invoicingSetTaxRate: onServer(setTaxRateRequestSchema, settings, (server, token, { taxRateBp }) =>
    server.setTaxRate(token, taxRateBp),
  ),
  invoicingSetStaffRoleLimits: onServer(staffRoleLimitsSchema, staffRoles, (server, token, { staffRoleId, ...limits }) =>
    server.setStaffRoleLimits(token, staffRoleId, limits),
  ),
  invoicingSetInvoiceCode: onServer(invoiceCodeSchema, labComputers, (server, token, { labComputerId, code }) =>
    server.setInvoiceCode(token, labComputerId, code),
  ),
  invoicingListDiscountRequests: onServer(noPayload, approvals, (server, token) => server.listDiscountRequests(token)),
  invoicingDecideDiscount: onServer(decideSchema, approvals, async (server, token, { patientInvoiceId, decision }) => {
    // The result isn't returned, so the window only learns that the decision went through, or gets
    // the error.
    await server.decideDiscount(token, patientInvoiceId, decision);
  }),

  invoicingClientsSetup: onServer(noPayload, clients, (server, token) => server.getClientsSetup(token)),
  invoicingSaveClient: admin(saveClientRequestSchema, clients, ({ id, ...client }, core) => {
    // Rates, payments and statements refer to a client by this id, so an edit has to send the
    // existing one. Without it, the details would go to the server under a new id.
    const clientId = id ?? core.newId();
    return core.admin((server, token) => server.saveClient(token, clientId, client));
  }),
  invoicingSaveRate: onServer(saveRateRequestSchema, clients, (server, token, { clientId, itemKind, itemId, rate }) =>
    server.saveRate(token, clientId, itemKind, itemId, rate),
  ),
  invoicingRemoveRate: onServer(removeRateRequestSchema, clients, (server, token, { clientId, itemKind, itemId }) =>
    server.removeRate(token, clientId, itemKind, itemId),
  ),
  invoicingListClientBalances: onServer(monthSchema, clients, (server, token, { month }) =>
    server.listClientBalances(token, month),
  ),
  invoicingClientDayBook: onServer(dayBookSchema, clients, (server, token, { clientId, from, to }) =>
    server.clientDayBook(token, clientId, from, to),
  ),
  invoicingRecordClientPayment: admin(clientPaymentSchema, clients, ({ clientId, ...typed }, core) => {
    // Here the missing id is that of the payment, not of the client, which must already be known.
    // `id` has to come after the spread: in the reverse order, an `id` in `typed` that is
    // explicitly undefined would overwrite the new one.
    const payment = { ...typed, id: typed.id ?? core.newId() };
    return core.admin((server, token) => server.recordClientPayment(token, clientId, payment));
  }),
  clientsOutstanding: onServer(noPayload, clients, (server, token) => server.clientsOutstanding(token)),
  clientsRecordOpening: admin(clientOpeningBalanceSchema, clientSetup, ({ clientId, ...typed }, core) => {
    // The opening balance needs an id besides `clientId`, because `clientsVoidOpening` names the
    // balance to void by its id alone.
    const opening = { ...typed, id: typed.id ?? core.newId() };
    return core.admin((server, token) => server.recordClientOpeningBalance(token, clientId, opening));
  }),
  clientsVoidOpening: onServer(voidOpeningSchema, clientSetup, (server, token, { id, reason }) =>
    server.voidClientOpeningBalance(token, id, reason),
  ),
  clientsIssueStatement: onServer(issueStatementSchema, clients, (server, token, { clientId, ...statement }) =>
    server.issueClientStatement(token, clientId, statement),
  ),
  clientsStatements: onServer(clientOnlySchema, clients, (server, token, { clientId }) =>
    server.clientStatements(token, clientId),
  ),
  clientsStatement: onServer(idSchema, clients, (server, token, { id }) => server.clientStatement(token, id)),

  patientInvoicePrint: lab(
    patientInvoiceOnlySchema,
    patientInvoicePrinters,
    'write',
    async ({ patientInvoiceId }, core, ctx, _, frame) => {
      // The context is created first because making the PDF and printing it both use it. The row
      // counts as a write, although the invoice itself doesn't change, because `printed` can store
      // that the patient has the document.
      const desk = await createDocumentContext(core, ctx, frame);
      // There are three ways this can end. After `printed`, the handover is stored at once. After
      // `cancelled`, nothing is stored. After any other outcome, the window gets a `confirmId`,
      // and the handover is stored only when the user confirms it through `printConfirmed` in the
      // laboratory rows.
      return printed(desk, await makePatientInvoice(desk, patientInvoiceId));
    },
  ),
  patientInvoiceSave: lab(
    patientInvoiceOnlySchema,
    patientInvoicePrinters,
    'write',
    async ({ patientInvoiceId }, core, ctx, _, frame) => {
      const desk = await createDocumentContext(core, ctx, frame);
      // The handover is stored as `digital`, and only if the file was really saved. If the user
      // closes the dialog, the answer is `saved: false` and nothing is recorded.
      return saved(desk, await makePatientInvoice(desk, patientInvoiceId));
    },
  ),
  patientInvoiceWhatsapp: lab(
    patientInvoiceSendSchema,
    patientInvoicePrinters,
    'write',
    async ({ patientInvoiceId, phone }, core, ctx, _, frame) => {
      const desk = await createDocumentContext(core, ctx, frame);
      // The PDF is finished before `sent` checks whether the user has left meanwhile, so a logout
      // during that time stops the sending. Nothing is recorded here: the returned `confirmId` has
      // to come back through `whatsappSent` first.
      return sent(desk, await makePatientInvoice(desk, patientInvoiceId), phone);
    },
  ),
};
