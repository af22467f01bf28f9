import type { PatientInvoiceDraft } from '@orvane/application';
import type { InvoicingSetup } from '@orvane/contracts';
import { INVOICE_CODE } from '@orvane/domain';
import { UNSEEN_MS } from '@orvane/ui-kit';
import { useEffect, useRef, useState } from 'react';
import { useAttempt } from '../../saving/use-attempt.ts';
import { problemOf } from '../../words/desk-problems.ts';
import { codeOf } from '../../words/refusal.ts';
import { COUNTER_PROBLEMS, NO_CODE_MESSAGE } from '../invoicing-problems.ts';
import { type CounterForm, draftOf, payingClient } from './counter-form.ts';
import type { CounterHost, SavedOptions } from './counter-host.ts';
import { firstPayment, followTotal, patientPaymentsToSend, UNREADABLE_PAYMENT } from './payment-lines.ts';
import type { Quote } from './use-quote.ts';

export const hasInvoiceCode = ({ invoiceCode }: InvoicingSetup): boolean =>
  invoiceCode !== null && INVOICE_CODE.test(invoiceCode);

export type Placing = ReturnType<typeof usePlacing>;

type PlacingInput = Pick<CounterHost, 'api' | 'canPay' | 'shell' | 'onSaved' | 'onNotSaved'> & {
  setup: InvoicingSetup;
  form: CounterForm;
  /** As it stands now, drawn or not. */
  latestForm: () => CounterForm;
  price: Pick<Quote, 'shownTotal' | 'totalNow'>;
  /** Whether an ordered test would be missing; puts the person there. */
  lacksItem: () => boolean;
};

/** Turns the form into an invoice, once: whatever is pressed meanwhile or afterwards places no other. */
export function usePlacing(input: PlacingInput) {
  const { api, canPay, shell, onSaved, onNotSaved, setup, form, latestForm, price, lacksItem } = input;
  const { busy, problem, setProblem, run } = useAttempt(COUNTER_PROBLEMS);
  const [saved, setSaved] = useState(false);
  const isSaved = useRef(false);
  const lookUps = useRef(new Set<Promise<unknown>>());
  const priceChangedAt = useRef(Number.NEGATIVE_INFINITY);

  // A change to the form may have fixed the problem, so the message is removed.
  // biome-ignore lint/correctness/useExhaustiveDependencies: See above.
  useEffect(() => setProblem(null), [form, setProblem]);

  /** A save waits for what the person has asked for and is still looked up. What ends with false must be seen before. */
  function waitFor(lookUp: Promise<unknown>) {
    lookUps.current.add(lookUp);
    lookUp.finally(() => lookUps.current.delete(lookUp));
  }
  async function allFound(): Promise<boolean> {
    let found = true;
    while (lookUps.current.size > 0) {
      const ended = await Promise.all(lookUps.current);
      if (ended.includes(false)) found = false;
    }
    return found;
  }

  function stop(words: string) {
    setProblem(words);
    onNotSaved();
  }

  /** Without a patient it says nothing while a new one is half typed. */
  async function save(options: SavedOptions = {}, typesPatient = false) {
    // The second of two quick presses was for the old total.
    if (busy || performance.now() - priceChangedAt.current < UNSEEN_MS) return;
    const isComplete = (await allFound()) && !lacksItem();
    if (isSaved.current) return;
    const form = latestForm();
    if (!isComplete || (!form.patient && typesPatient)) return onNotSaved();
    const draft = draftToPlace(form, setup);
    if (typeof draft === 'string') return stop(draft);
    const place = async () => {
      const toldTotalPaise = payingClient(form, setup) ? undefined : (price.shownTotal(draft) ?? (await price.totalNow(draft)));
      const patientPayments = canPay && toldTotalPaise !== undefined ? paymentsOf(form, toldTotalPaise) : [];
      if (!patientPayments) return stop(UNREADABLE_PAYMENT);
      const { patientInvoiceId } = await placeAsTold(draft, { patientPayments, toldTotalPaise });
      isSaved.current = true;
      // A counter that goes now needn't be drawn as saved before.
      await onSaved(patientInvoiceId, options);
      shell?.statusChanged();
      setSaved(true);
    };
    run(undefined, place, onNotSaved);
  }

  const paymentsOf = ({ payments }: CounterForm, totalPaise: number) =>
    patientPaymentsToSend(followTotal(payments ?? [firstPayment(setup)], totalPaise));

  /** Where it comes to another total by now, that one shows before the refusal does. */
  async function placeAsTold(draft: PatientInvoiceDraft, told: Pick<PatientInvoiceDraft, 'patientPayments' | 'toldTotalPaise'>) {
    try {
      return await api.placePatientInvoice({ ...draft, ...told });
    } catch (error) {
      if (codeOf(error) === 'PRICE_CHANGED') {
        await price.totalNow(draft);
        priceChangedAt.current = performance.now();
      }
      throw error;
    }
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
