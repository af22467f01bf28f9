// Discounts that are higher than the user may give. They wait for an approver's decision.
import { randomUUID } from 'node:crypto';
import type { Decision, DiscountRequest, PatientInvoiceDiscountDecided } from '@orvane/contracts';
import type { BookInvoice, Books } from '../books/books.ts';
import { booksOf } from '../books/lab-books.ts';
import { conflict, known } from '../refusal.ts';
import type { Ask } from '../routes.ts';

/**
 * Both checks are needed, because a cancelled invoice can still have the status 'pending'.
 */
const isWaiting = ({ money }: BookInvoice): boolean => money.discountStatus === 'pending' && !money.cancelled;

export function discountRequests({ patientInvoices, setup }: Books): DiscountRequest[] {
  const reasons = new Map(setup.invoicing.patientInvoiceDiscountReasons.map(({ code, name }) => [code, name]));
  // The amounts, reason and note come from the record of the placed invoice. A reason code that
  // the setup doesn't list gives a null `reasonName`, and the request still appears.
  return patientInvoices.filter(isWaiting).map(({ records: { placed }, ...invoice }) => ({
    patientInvoiceId: invoice.id,
    number: invoice.number,
    patientName: invoice.patientName,
    items: invoice.items.map(({ name }) => name),
    grossPaise: placed.grossPaise,
    discountPaise: placed.discountPaise,
    requestedBy: invoice.staffName,
    reasonName: reasons.get(placed.discount?.reasonCode ?? '') ?? null,
    note: placed.discount?.note ?? null,
    placedAt: invoice.placedAt,
  }));
}

export function decideDiscount(
  { lab, param, change }: Ask<'patientInvoiceId'>,
  { decision }: Pick<Decision, 'decision'>,
): Decision {
  const { patientInvoices, today } = booksOf(lab);
  // Cancelled invoices are removed before the lookup, so their ids are refused in the same way as
  // unknown ones.
  const { id: patientInvoiceId, ...invoice } = known(
    patientInvoices.filter(({ money }) => !money.cancelled),
    param('patientInvoiceId'),
  );
  // Refuses invoices whose discount is already decided or never needed a decision.
  if (invoice.money.discountStatus !== 'pending') throw conflict('NOT_PENDING');
  const payload: PatientInvoiceDiscountDecided = { patientInvoiceId, decision, labBusinessDay: today };
  // The invoice itself is not edited here. The decision goes out as an event with its own random
  // id and points to the invoice through the payload, while the first argument describes the
  // action with the invoice number.
  change(
    { action: 'patient-invoice-discount.decided', targetId: patientInvoiceId, after: { number: invoice.number, decision } },
    {},
    [
      {
        aggregateType: 'patient-invoice-discount-decision',
        aggregateId: randomUUID(),
        type: 'PatientInvoiceDiscountDecided',
        payload,
      },
    ],
  );
  return { patientInvoiceId, decision };
}
