import type { PatientInvoiceDraft } from '@orvane/application';
import type { InvoicingSetup } from '@orvane/contracts';
import { INVOICE_CODE } from '@orvane/domain';
import { ignorePressAndTypingUntilNoticeClosed, typesIntoBox, typesText, UNSEEN_MS } from '@orvane/ui-kit';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { useRegisterSaves } from '../../saving/running-saves.ts';
import { useAttempt } from '../../saving/use-attempt.ts';
import { problemOf } from '../../words/desk-problems.ts';
import { codeOf } from '../../words/refusal.ts';
import { COUNTER_PROBLEMS, NO_CODE_MESSAGE } from '../invoicing-problems.ts';
import { type CounterForm, draftOf, payingClient } from './counter-form.ts';
import type { CounterHost, SavedOptions } from './counter-host.ts';
import { createPaymentWithoutAmount, followTotal, patientPaymentsToSend, UNREADABLE_PAYMENT } from './payment-lines.ts';
import type { Quote } from './use-quote.ts';

export const hasValidInvoiceCode = ({ invoiceCode }: InvoicingSetup): boolean =>
  invoiceCode !== null && INVOICE_CODE.test(invoiceCode);

export type Placing = ReturnType<typeof useSaveInvoice>;

type PlacingInput = Pick<CounterHost, 'api' | 'canPay' | 'shell' | 'onSaved' | 'onNotSaved'> & {
  setup: InvoicingSetup;
  form: CounterForm;
  /** Returns the latest values of the form, even if they aren't rendered yet. */
  latestForm: () => CounterForm;
  price: Pick<Quote, 'shownTotal' | 'totalNow'>;
  /**
   * Checks for a typed test that hasn't been added to the invoice. The first time, this warns the user, moves the focus to the
   * test box and returns true. After that it returns false, so that the invoice can be saved without the test.
   */
  lacksItem: () => boolean;
};

/** Saves the form as an invoice, at most once, however often the user presses a button or shortcut. */
export function useSaveInvoice(input: PlacingInput) {
  const { api, canPay, shell, onSaved, onNotSaved, setup, form, latestForm, price, lacksItem } = input;
  const { busy, problem, setProblem, run } = useAttempt(COUNTER_PROBLEMS, null);
  // The save counts as running even before its request is sent, because a typed test or patient may have to be looked up first.
  const countAsSave = useRegisterSaves({ belongsTo: 'session', isRefused: problem !== null });
  /** This is a ref, because rendering the form once more would delay every save. */
  const isRunning = useRef(false);
  const [saved, setSaved] = useState(false);
  const isSaved = useRef(false);
  /** True once the user has closed the form. A form that is only hidden behind another screen isn't closed. */
  const isClosed = useRef(false);
  useEffect(() => {
    isClosed.current = false;
    return () => {
      isClosed.current = true;
    };
  }, []);
  const lookUps = useRef(new Set<Promise<unknown>>());
  const priceChangedAt = useRef(Number.NEGATIVE_INFINITY);

  /** The form as it was when the user last tried to save it. */
  const checkedForm = useRef(form);
  // A change to the form may have fixed the problem, so the message is removed. But if a lookup has changed the form just before
  // the check, the message is about the current form, and stays.
  useEffect(() => {
    if (form !== checkedForm.current) setProblem(null);
  }, [form, setProblem]);

  /**
   * Makes saving wait for a running lookup. If the lookup shows a message and returns false, nothing is saved, so that the user
   * can read the message.
   */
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

  const isWaitingForLookUp = () => isRunning.current && lookUps.current.size > 0;
  /**
   * Call this for each key pressed in the form. While saving waits for a lookup, text is ignored, because it was probably meant for
   * the saved invoice. Otherwise it could add another test.
   */
  function ignoreTextDuringLookUp({ nativeEvent, target }: KeyboardEvent) {
    const isInDialog = target instanceof Element && target.closest('dialog') !== null;
    const isText = typesText(nativeEvent) || typesIntoBox(nativeEvent);
    if (isWaitingForLookUp() && isText && !isInDialog) ignorePressAndTypingUntilNoticeClosed(nativeEvent);
  }

  function stop(words: string) {
    setProblem(words);
    onNotSaved();
  }

  /**
   * Saves the invoice, or shows why it can't be saved. No message is shown while the user is still typing a new patient
   * (`typesPatient`).
   */
  async function checkAndSave(options: SavedOptions, typesPatient: boolean) {
    // Right after a price change, the invoice isn't saved, because the user hasn't seen the new total yet.
    if (performance.now() - priceChangedAt.current < UNSEEN_MS) return;
    const isComplete = (await allFound()) && !lacksItem();
    if (isSaved.current || isClosed.current) return;
    const form = latestForm();
    checkedForm.current = form;
    if (!isComplete || (!form.patient && typesPatient)) return onNotSaved();
    const draft = draftToPlace(form, setup);
    if (typeof draft === 'string') return stop(draft);
    const place = async () => {
      const toldTotalPaise = payingClient(form, setup) ? undefined : (price.shownTotal(draft) ?? (await price.totalNow(draft)));
      const patientPayments = canPay && toldTotalPaise !== undefined ? paymentsOf(form, toldTotalPaise) : [];
      if (!patientPayments) return stop(UNREADABLE_PAYMENT);
      const { patientInvoiceId } = await placeAsTold(draft, { patientPayments, toldTotalPaise });
      isSaved.current = true;
      // `onSaved` may remove this form. If the state were set first, the form would be rendered again for nothing.
      await onSaved(patientInvoiceId, options);
      shell?.statusChanged();
      setSaved(true);
    };
    await run(place, onNotSaved);
  }

  const paymentsOf = ({ payments }: CounterForm, totalPaise: number) =>
    patientPaymentsToSend(followTotal(payments ?? [createPaymentWithoutAmount(setup)], totalPaise));

  async function save(options: SavedOptions = {}, typesPatient = false): Promise<void> {
    if (isRunning.current) return;
    isRunning.current = true;
    const saving = checkAndSave(options, typesPatient).finally(() => {
      isRunning.current = false;
    });
    await countAsSave(saving);
  }

  /**
   * Saves the invoice with the total that was shown. If the price has changed, first loads and shows the new total, and then
   * throws the error.
   */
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

  return {
    save,
    saved,
    /** True while the request is running. */
    isSaving: busy,
    problem,
    waitFor,
    isWaitingForLookUp,
    ignoreTextDuringLookUp,
  };
}

/** Converts the form to an invoice, or returns the reason why it can't be saved. */
function draftToPlace(form: CounterForm, setup: InvoicingSetup): PatientInvoiceDraft | string {
  if (!hasValidInvoiceCode(setup)) return NO_CODE_MESSAGE;
  if (!form.patient) return 'Find or add the patient first.';
  if (form.lines.length === 0) return problemOf(new Error('NO_ITEMS'), COUNTER_PROBLEMS);
  const built = draftOf(form, setup);
  return built.problem ?? built.draft;
}
