/*
 * Defines the requests for patient invoices and their payments, the invoicing setup, and the
 * accounts of clients. At the front desk, a draft can be priced with `invoicingQuote` and then
 * placed with `invoicingPlace`, which takes the same type of draft. Payments, refunds and
 * cancellations then refer to the invoice by its id, and their answers contain its new money
 * state. Changes to the setup or to clients mostly answer with the complete setup, so that the
 * caller can replace the one it holds. Printing, saving and sending an invoice need only its id,
 * and for sending also a phone number.
 */
import type {
  FoundItem,
  PatientInvoiceDraft,
  PatientInvoiceLine,
  PatientInvoiceListQuery,
  PatientInvoiceView,
  PlacedPatientInvoice,
  PricedDraft,
} from '@orvane/application';
import type {
  ClientBalance,
  ClientDayBook,
  ClientOpeningBalanceRequest,
  ClientPaymentRequest,
  ClientStatement,
  ClientsSetup,
  Decision,
  DiscountRequest,
  InvoicingSetup,
  OutstandingReport,
  RemoveRateRequest,
  SaveClientRequest,
  SavePatientInvoiceChannelRequest,
  SavePatientInvoiceDiscountReasonRequest,
  SavePatientInvoiceDoctorRequest,
  SavePaymentModeRequest,
  SaveRateRequest,
  SaveTagRequest,
  StaffRoleLimitsAnswer,
} from '@orvane/contracts';
import type { PatientInvoiceMoneyState } from '@orvane/domain';
import type { PrintedDocument, SentDocument } from './documents.ts';
import type { Saved } from './files.ts';
import { type NewOrSaved, request, singleArgument, withoutPayload } from './request.ts';

/** The user's limits for discounts and refunds at the front desk. Also has the lab's time zone, which other screens need too. */
export interface CounterLimits {
  /**
   * Unlike the refund limit below, this can't be null, so the type has no way to say that
   * discounts are unlimited. `invoicingSetStaffRoleLimits` takes a number with the same name and
   * suffix for a staff role. Keep the suffixes `Bp` and `Paise` in such names, because both values
   * are plain numbers and the compiler can't tell one unit from the other.
   */
  discountLimitBp: number;
  /** The highest amount that the user may give back in a single refund. Null means no limit. */
  refundLimitPaise: number | null;
  /**
   * This is required even for a user without a refund limit, so whoever builds the limits must
   * supply it.
   */
  timeZone: string;
}

/** The invoicing setup as stored on this computer. */
export interface HeldInvoicingSetup extends InvoicingSetup {
  /** All payment modes, including those that the front desk doesn't accept. Only for users who may enter expenses and income. */
  officePaymentModes?: InvoicingSetup['paymentModes'];
}

/**
 * Printing and saving share this payload. `invoicingGet` can't use it, because it sends the same
 * kind of id under the key `id`. Sending by WhatsApp has its own function, because it also needs
 * the phone number. For "i1", the payload is `{ patientInvoiceId: 'i1' }`.
 */
const invoice = (patientInvoiceId: string) => ({ patientInvoiceId });

/**
 * `invoicingSetup` reads the copy on this computer and can answer null, while
 * `invoicingAdminSetup` reads the server's and has no null in its type. For a refund limit, null
 * and 0 differ: null means no limit, so compare with null and don't test whether the value is
 * truthy. Null is also sent as it is for an open end in `invoicingClientDayBook` and for a missing
 * reason in `clientsIssueStatement`. In `invoicingRecordClientPayment` and `clientsRecordOpening`,
 * the input is spread after `clientId`, so a field of that name in the input would replace the
 * argument.
 */
export const invoicing = {
  // Requests of the front desk, which also work offline.
  invoicingSetup: request('invoicing:invoicingSetup', withoutPayload).answers<HeldInvoicingSetup | null>(),
  invoicingLimits: request('invoicing:counterLimits', withoutPayload).answers<CounterLimits>(),
  /** The day since which this computer has all finished work. Null if no work is missing. */
  invoicingCompleteFrom: request('invoicing:completeFrom', withoutPayload).answers<string | null>(),
  invoicingFindItems: request('invoicing:findItems', (query: string) => ({ query })).answers<FoundItem[]>(),
  invoicingQuote: request('invoicing:quotePatientInvoice', singleArgument<PatientInvoiceDraft>).answers<PricedDraft>(),
  invoicingPlace: request('invoicing:placePatientInvoice', singleArgument<PatientInvoiceDraft>).answers<PlacedPatientInvoice>(),
  invoicingList: request('invoicing:listPatientInvoices', singleArgument<PatientInvoiceListQuery>).answers<
    PatientInvoiceLine[]
  >(),
  invoicingGet: request('invoicing:getPatientInvoice', (id: string) => ({ id })).answers<PatientInvoiceView>(),
  invoicingTakePatientPayment: request(
    'invoicing:takePatientPayment',
    (patientInvoiceId: string, modeCode: string, amountPaise: number) => ({ patientInvoiceId, modeCode, amountPaise }),
  ).answers<{ patientPaymentId: string; state: PatientInvoiceMoneyState }>(),
  invoicingGivePatientRefund: request(
    'invoicing:givePatientRefund',
    (patientInvoiceId: string, modeCode: string, amountPaise: number, reason: string) => ({
      patientInvoiceId,
      modeCode,
      amountPaise,
      reason,
    }),
  ).answers<{ patientRefundId: string; state: PatientInvoiceMoneyState }>(),
  invoicingCancel: request('invoicing:cancelPatientInvoice', (patientInvoiceId: string, reason: string) => ({
    patientInvoiceId,
    reason,
  })).answers<{ cancellationId: string; state: PatientInvoiceMoneyState }>(),

  // Requests that read and change the invoicing setup on the server.
  invoicingAdminSetup: request('invoicing:getInvoicingSetup', withoutPayload).answers<InvoicingSetup>(),
  invoicingSavePatientInvoiceChannel: request(
    'invoicing:savePatientInvoiceChannel',
    singleArgument<SavePatientInvoiceChannelRequest>,
  ).answers<InvoicingSetup>(),
  invoicingSavePatientInvoiceDoctor: request(
    'invoicing:savePatientInvoiceDoctor',
    singleArgument<SavePatientInvoiceDoctorRequest>,
  ).answers<InvoicingSetup>(),
  invoicingSaveTag: request('invoicing:saveTag', singleArgument<SaveTagRequest>).answers<InvoicingSetup>(),
  invoicingSavePaymentMode: request(
    'invoicing:savePaymentMode',
    singleArgument<SavePaymentModeRequest>,
  ).answers<InvoicingSetup>(),
  invoicingSavePatientInvoiceDiscountReason: request(
    'invoicing:savePatientInvoiceDiscountReason',
    singleArgument<SavePatientInvoiceDiscountReasonRequest>,
  ).answers<InvoicingSetup>(),
  invoicingSetTaxRate: request('invoicing:setTaxRate', (taxRateBp: number) => ({ taxRateBp })).answers<InvoicingSetup>(),
  invoicingSetStaffRoleLimits: request(
    'invoicing:setStaffRoleLimits',
    (staffRoleId: string, discountLimitBp: number, refundLimitPaise: number | null) => ({
      staffRoleId,
      discountLimitBp,
      refundLimitPaise,
    }),
  ).answers<StaffRoleLimitsAnswer>(),
  invoicingSetInvoiceCode: request('invoicing:setInvoiceCode', (labComputerId: string, code: string | null) => ({
    labComputerId,
    code,
  })),
  invoicingListDiscountRequests: request('invoicing:listDiscountRequests', withoutPayload).answers<DiscountRequest[]>(),
  invoicingDecideDiscount: request('invoicing:decideDiscount', (patientInvoiceId: string, decision: Decision['decision']) => ({
    patientInvoiceId,
    decision,
  })),

  invoicingClientsSetup: request('invoicing:clientsSetup', withoutPayload, 'getClientsSetup').answers<ClientsSetup>(),
  invoicingSaveClient: request('invoicing:saveClient', singleArgument<SaveClientRequest>).answers<ClientsSetup>(),
  invoicingSaveRate: request('invoicing:saveRate', singleArgument<SaveRateRequest>).answers<ClientsSetup>(),
  invoicingRemoveRate: request('invoicing:removeRate', singleArgument<RemoveRateRequest>).answers<ClientsSetup>(),
  invoicingListClientBalances: request('invoicing:listClientBalances', (month: string) => ({ month })).answers<ClientBalance[]>(),
  invoicingClientDayBook: request('invoicing:clientDayBook', (clientId: string, from: string | null, to: string | null) => ({
    clientId,
    from,
    to,
  })).answers<ClientDayBook>(),
  invoicingRecordClientPayment: request(
    'invoicing:recordClientPayment',
    (clientId: string, input: NewOrSaved<ClientPaymentRequest>) => ({ clientId, ...input }),
  ).answers<ClientBalance>(),
  clientsOutstanding: request('invoicing:clientsOutstanding', withoutPayload).answers<OutstandingReport>(),
  clientsRecordOpening: request(
    'invoicing:recordClientOpeningBalance',
    (clientId: string, input: NewOrSaved<ClientOpeningBalanceRequest>) => ({ clientId, ...input }),
  ).answers<ClientBalance>(),
  clientsVoidOpening: request('invoicing:voidClientOpeningBalance', (id: string, reason: string) => ({
    id,
    reason,
  })).answers<ClientBalance>(),
  clientsIssueStatement: request('invoicing:issueClientStatement', (clientId: string, month: string, reason: string | null) => ({
    clientId,
    month,
    reason,
  })).answers<ClientStatement>(),
  clientsStatements: request('invoicing:clientStatements', (clientId: string) => ({ clientId })).answers<ClientStatement[]>(),
  clientsStatement: request('invoicing:clientStatement', (id: string) => ({ id })).answers<ClientStatement>(),

  patientInvoicePrint: request('invoicing:printPatientInvoice', invoice).answers<PrintedDocument>(),
  patientInvoiceSave: request('invoicing:savePatientInvoice', invoice).answers<Saved>(),
  patientInvoiceWhatsapp: request('invoicing:sendPatientInvoice', (patientInvoiceId: string, phone: string) => ({
    patientInvoiceId,
    phone,
  })).answers<SentDocument>(),
};
