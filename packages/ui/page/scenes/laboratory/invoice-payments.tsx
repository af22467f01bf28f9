/*
 * Shows InvoicePayments for five states of one invoice. The view answers the API call and also
 * supplies the id that the component gets, so the two can't drift apart.
 */
import type { PatientInvoiceView } from '@orvane/application';
import { InvoicePayments } from '../../../src/laboratory/work-item/invoice-payments.tsx';
import { cancellation, decision, invoice, invoiceView, payment, refund } from '../../made-up-invoice-view.ts';
import type { Scene } from '../../scene.ts';

const shown = (view: PatientInvoiceView): Scene => ({
  answers: { getPatientInvoice: view },
  shows: ({ api, note }) => (
    <InvoicePayments
      api={api}
      patientInvoiceId={view.patientInvoice.id}
      timeZone="Asia/Kolkata"
      version={0}
      onPayments={() => note('payments')}
    />
  ),
});

export const Unpaid = shown(invoiceView());
/**
 * The same 350 rupees are paid twice, so 700 came in for one invoice.
 */
export const PaidTwice = shown(invoiceView(invoice(), [payment(1, 350), payment(2, 350, 'UPI', '10:05')]));
/**
 * 1,000 basis points are 10 percent. On 350 rupees that is 35, or 3,500 paise, which leaves the
 * 315 that the cheque pays.
 */
export const DiscountRefused = shown(
  invoiceView(
    invoice({
      discount: { kind: 'percent', basisPoints: 1000, reasonCode: null, note: null },
      discountStatus: 'pending',
      discountPaise: 3500,
    }),
    [payment(1, 315, 'cheque'), decision(2, 'refused')],
    { staffNames: {} },
  ),
);
export const Cancelled = shown(
  invoiceView(invoice(), [
    payment(1, 350, 'wallet'),
    cancellation(2, 'The patient could not stay for the second sample and will come back on Monday'),
    refund(3, 350, 'Cancelled'),
  ]),
);
export const ClientPays = shown(invoiceView(invoice({ clientPays: true, clientId: 'kayal' })));
