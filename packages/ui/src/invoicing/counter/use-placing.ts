import type { PatientInvoiceDraft } from '@orvane/application';
import type { InvoicingSetup } from '@orvane/contracts';
import { INVOICE_CODE } from '@orvane/domain';
import { useEffect, useRef, useState } from 'react';
import { useAttempt } from '../../saving/use-attempt.ts';
import { problemOf } from '../../words/problems.ts';
import { COUNTER_PROBLEMS, NO_CODE_MESSAGE } from '../invoicing-problems.ts';
import { type CounterForm, draftOf, payingClient } from './counter-form.ts';
import type { CounterHost, SavedOptions } from './counter-host.ts';
import { firstPayment, followTotal, patientPaymentsToSend, UNREADABLE_PAYMENT } from './payment-lines.ts';

export const hasInvoiceCode = ({ invoiceCode }: InvoicingSetup): boolean =>
  invoiceCode !== null && INVOICE_CODE.test(invoiceCode);

export type Placing = ReturnType<typeof usePlacing>;

type PlacingInput = Pick<CounterHost, 'api' | 'canPay' | 'shell' | 'onSaved'> & {
  setup: InvoicingSetup;
  form: CounterForm;
  /** As it stands now, drawn or not. */
  latestForm: () => CounterForm;
};

/** Turns the form into an invoice, once: whatever is pressed meanwhile or afterwards places no other. */
export function usePlacing({ api, canPay, shell, onSaved, setup, form, latestForm }: PlacingInput) {
  const { busy, problem, setProblem, run } = useAttempt(COUNTER_PROBLEMS);
  const [saved, setSaved] = useState(false);
  const isSaved = useRef(false);
  const lookUps = useRef(new Set<Promise<unknown>>());

  // What was missing may be there now.
  useEffect(() => setProblem(null), [form, setProblem]);

  /** A save waits for tests that the person has put on and that are still being looked up. */
  function waitFor(lookUp: Promise<unknown>) {
    lookUps.current.add(lookUp);
    lookUp.finally(() => lookUps.current.delete(lookUp));
  }

  async function save(options: SavedOptions = {}) {
    if (lookUps.current.size > 0) await Promise.allSettled(lookUps.current);
    if (busy || isSaved.current) return;
    const form = latestForm();
    const draft = draftToPlace(form, setup);
    if (typeof draft === 'string') return setProblem(draft);
    run(undefined, async () => {
      const patientPayments = canPay && !payingClient(form, setup) ? await paymentsNow(form, draft) : [];
      if (!patientPayments) return setProblem(UNREADABLE_PAYMENT);
      const { patientInvoiceId } = await api.placePatientInvoice({ ...draft, patientPayments });
      isSaved.current = true;
      shell?.statusChanged();
      // A counter that goes now needn't be drawn as saved before.
      await onSaved(patientInvoiceId, options);
      setSaved(true);
    });
  }

  /** A payment that follows the total takes it from a fresh quote: the one on the screen may lack the last test. */
  async function paymentsNow({ payments }: CounterForm, draft: PatientInvoiceDraft) {
    const lines = payments ?? [firstPayment(setup)];
    if (lines.every(({ amountEdited }) => amountEdited)) return patientPaymentsToSend(lines);
    const { totals } = await api.quotePatientInvoice(draft);
    return patientPaymentsToSend(followTotal(lines, totals.totalPaise));
  }

  return { save, saved, isSaving: busy, problem, waitFor };
}

/** What is placed, or why nothing can be. */
function draftToPlace(form: CounterForm, setup: InvoicingSetup): PatientInvoiceDraft | string {
  if (!hasInvoiceCode(setup)) return NO_CODE_MESSAGE;
  if (!form.patient) return 'Find or add the patient first.';
  if (form.lines.length === 0) return problemOf(new Error('NO_ITEMS'), COUNTER_PROBLEMS);
  const built = draftOf(form, setup);
  return built.problem ?? built.draft;
}
