import type { PricedDraft } from '@orvane/application';
import type { InvoicingSetup } from '@orvane/contracts';
import type { CounterLimits } from '@orvane/requests';
import { ignoreTypingUntilNoticeClosed, isFocusLost, KeyBar, type KeyEntry, Notice } from '@orvane/ui-kit';
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { isTypingOrInMenu } from '../../keys/is-typing.ts';
import { useKeysFromOpenRow } from '../../keys/use-keys-from-open-row.ts';
import type { PickedPatient } from '../../menu/shell-link.ts';
import { PatientPicker } from '../../patients/patient-picker.tsx';
import { patientLine } from '../../patients/patient-text.ts';
import { type Say, ScreenReaderStatus } from '../../reading/screen-reader-status.tsx';
import { useCompleteFrom } from '../../reading/use-complete-from.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { formatReadyAt } from '../../words/time-text.ts';
import { NO_CODE_MESSAGE } from '../invoicing-problems.ts';
import { ChosenPatient } from './chosen-patient.tsx';
import {
  type CounterForm,
  channelOf,
  clientOf,
  draftOf,
  emptyOnceUnused,
  newForm,
  payingClient,
  switchPayerAndClearPayments,
} from './counter-form.ts';
import type { CounterHost, SavedOptions } from './counter-host.ts';
import { runCounterShortcut, WHO_PAYS_KEY } from './counter-keys.ts';
import { addLine, itemText, lineDetails, lineKey, mapLineKeysToPrices, samplesText } from './counter-lines.ts';
import { ItemEntry } from './item-entry.tsx';
import { MoneyPanel } from './money-panel.tsx';
import { OrderFields } from './order-fields.tsx';
import { createPaymentWithoutAmount, followTotal } from './payment-lines.ts';
import { SaveInvoiceButtons } from './save-invoice-buttons.tsx';
import { SavingFieldset } from './saving-fieldset.tsx';
import { useQuote } from './use-quote.ts';
import { hasValidInvoiceCode, type Placing, useSaveInvoice } from './use-save-invoice.ts';

type CounterDeskProps = CounterHost & { setup: InvoicingSetup; limits: CounterLimits };

const silent = () => {};

/** The form for a new invoice: patient, order and tests on the left, payment and saving on the right. */
export function NewInvoiceForm(props: CounterDeskProps) {
  const { api, canRegister, canPay, canPrint = false, setup, limits, onLeaveToList } = props;
  const { form, change, latestForm } = useForm(props.startPatient ?? null);
  const [isNewPatientTyped, setNewPatientTyped] = useState(false);
  const [newName, setNewName] = useState<string | null>(null);
  const [discountAsked, setDiscountAsked] = useState(0);
  const [focusSignal, setFocusSignal] = useState(0);
  const focusItems = () => setFocusSignal(signal => signal + 1);
  const area = useFocusNeverLost();
  const completeFrom = useCompleteFrom(api);

  const { patient, lines } = form;
  const channelId = channelOf(form, setup);
  const payer = payingClient(form, setup);
  const hasClient = clientOf(form, setup) !== null;
  const price = useQuote(props, draftOf(form, setup), lines.length > 0);
  const { quote } = price;
  const patientPart = useRef<HTMLElement>(null);
  const isMissing = useRef<() => boolean>(null);
  const placing = useSaveInvoice({ ...props, form, latestForm, price, lacksItem: () => isMissing.current?.() ?? false });
  const typesPatient = patient === null && isNewPatientTyped;
  useReports(props, form, { typesPatient, newName, placing });
  const { sayRef, say } = useSaidForm(form);

  const save = (options?: SavedOptions) => placing.save(options, typesPatient);
  const steps: Parameters<typeof runCounterShortcut>[1] = {
    save,
    ...(canPrint && { print: () => save({ print: true }) }),
    ...(hasClient && { 'who-pays': () => placing.isSaving || change(form => switchPayerAndClearPayments(form, setup)) }),
    discount() {
      // If a client pays, the invoice can't have a discount. An amount typed next would go into another field.
      if (payer) ignoreTypingUntilNoticeClosed();
      else if (!placing.isSaving) setDiscountAsked(asked => asked + 1);
    },
    ...(onLeaveToList && { 'to-list': onLeaveToList }),
  };
  useKeysFromOpenRow(area, event => runCounterShortcut(event, steps));
  const hasCode = hasValidInvoiceCode(setup);
  const keys: (KeyEntry | false)[] = [
    { key: 'Ctrl+N', text: 'New invoice' },
    { key: 'Ctrl+K', text: 'Find' },
    hasClient && { key: WHO_PAYS_KEY, text: 'Who pays' },
    !payer && { key: 'Alt+D', text: 'Discount' },
    onLeaveToList !== undefined && { key: 'Esc', text: 'To the list' },
  ];
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: The element handles the shortcuts of the controls inside it.
    <div
      ref={area}
      tabIndex={-1}
      data-keeps-arrows={placing.isSaving ? undefined : ''}
      onKeyDownCapture={placing.ignoreTextDuringLookUp}
      onKeyDown={event => !event.nativeEvent.isComposing && runCounterShortcut(event, steps)}
      className="@container -m-3 flex h-[calc(100%+24px)] flex-col gap-3 overflow-x-hidden overflow-y-auto p-3 outline-none"
    >
      {!hasCode && <Notice tone="problem">{NO_CODE_MESSAGE}</Notice>}
      <SavingFieldset
        isSaving={placing.isSaving}
        className="grid min-h-100 flex-1 grid-cols-[minmax(0,1fr)_15rem] gap-3 @4xl:grid-cols-[minmax(0,1fr)_17.5rem]"
      >
        <div className="flex min-h-0 min-w-0 flex-col gap-3">
          <section ref={patientPart} aria-label="Patient">
            <h3 className="sr-only">1 · Patient</h3>
            {patient ? (
              <ChosenPatient
                api={api}
                shell={props.shell}
                patient={patient}
                timeZone={limits.timeZone}
                completeFrom={completeFrom}
                onChange={() => change(form => ({ ...form, patient: null }))}
                onCorrected={patient => change(form => (form.patient?.id === patient.id ? { ...form, patient } : form))}
                onRepeat={items => change(form => ({ ...form, lines: items.reduce(addLine, form.lines) }))}
                onLookUp={lookUp => {
                  placing.waitFor(lookUp);
                  // The clicked button gets disabled and loses the focus. The focus moves to the search box for tests, so that
                  // the form's shortcuts keep working.
                  focusItems();
                }}
              />
            ) : (
              <PatientPicker
                api={api}
                onSynced={props.shell?.onSynced}
                canRegister={canRegister}
                onPick={picked => {
                  change(form => ({ ...form, patient: picked }));
                  // The search for the patient may have taken long. If the user is already typing elsewhere or has opened a menu,
                  // the focus stays there.
                  const { activeElement: at } = document;
                  const isElsewhere = !area.current?.contains(at) && !at?.contains(area.current);
                  if (patientPart.current?.contains(at) || !(isTypingOrInMenu() || isElsewhere)) focusItems();
                }}
                onDraft={setNewPatientTyped}
                onNewName={setNewName}
                say={say}
                onLookUp={lookUp => {
                  placing.waitFor(lookUp);
                  // Moves the focus to the search box for tests. The user can already type a test's code there while the patient
                  // is still being looked up or registered.
                  focusItems();
                }}
              />
            )}
          </section>
          {patient && <OrderFields setup={setup} form={form} onChange={change} />}
          <section aria-label="Tests and packages" className="flex min-h-54 flex-1 flex-col">
            <h3 className="sr-only">2 · Tests</h3>
            <ItemEntry
              api={api}
              lines={lines}
              prices={mapLineKeysToPrices(quote)}
              details={lineDetails(quote)}
              timeZone={limits.timeZone}
              focusSignal={focusSignal}
              onAdd={item => change(form => ({ ...form, lines: addLine(form.lines, item) }))}
              onRemove={key => change(form => ({ ...form, lines: form.lines.filter(line => lineKey(line.item) !== key) }))}
              onPriority={(key, priority) =>
                change(form => ({
                  ...form,
                  lines: form.lines.map(line => (lineKey(line.item) === key ? { ...line, priority } : line)),
                }))
              }
              onLookUp={placing.waitFor}
              isSaveWaiting={placing.isWaitingForLookUp}
              missingRef={isMissing}
              say={say}
              placeholder={patient ? undefined : 'Tests can go in first; a patient is needed to save'}
              footNote={quote && <Promised quote={quote} timeZone={limits.timeZone} />}
            />
          </section>
        </div>
        {/* The column extends to the edges of the pane, like the money column of a saved invoice. */}
        <aside aria-label="Payment and save" className="-my-3 -mr-3 flex min-h-0 flex-col border-l bg-paper">
          <div className="min-h-0 flex-1 overflow-y-auto p-3">
            <MoneyPanel
              setup={setup}
              quote={quote}
              quoteProblem={price.problem}
              clientName={payer?.name ?? null}
              canPay={canPay}
              idle={idleText(form)}
              discountLimitBp={limits.discountLimitBp}
              discount={form.discount}
              onDiscount={discount => change(form => ({ ...form, discount }))}
              discountAsked={discountAsked}
              serviceCharge={form.serviceCharge}
              onServiceCharge={serviceCharge => change(form => ({ ...form, serviceCharge }))}
              serviceChargeDefaultPaise={setup.patientInvoiceChannels.find(({ id }) => id === channelId)?.serviceChargePaise ?? 0}
              patientPayments={followTotal(
                form.payments ?? [createPaymentWithoutAmount(setup)],
                quote?.totals.totalPaise ?? null,
              )}
              onPatientPayments={payments => change(form => ({ ...form, payments }))}
            />
          </div>
          <SaveInvoiceButtons placing={placing} canPrint={canPrint} hasCode={hasCode} />
        </aside>
      </SavingFieldset>
      <ScreenReaderStatus sayRef={sayRef} />
      <KeyBar label="Invoice keys" keys={keys.filter(key => key !== false)} />
    </div>
  );
}

type Change = (update: (form: CounterForm) => CounterForm) => void;

/** The latest state is kept in a ref, because a response and a key press may both change the form before the next render. */
function useForm(startPatient: PickedPatient | null) {
  const [form, setForm] = useState(() => newForm(startPatient));
  const latest = useRef(form);
  const change: Change = update => {
    latest.current = emptyOnceUnused(update(latest.current));
    setForm(latest.current);
  };
  return { form, change, latestForm: () => latest.current };
}

type BesideForm = { typesPatient: boolean; newName: string | null; placing: Placing };

/**
 * Reports the form's patient and number of tests to the list of invoices. Also reports unsaved input, so that the user is warned
 * before leaving the page.
 */
function useReports({ shell, onSummary }: CounterHost, form: CounterForm, { typesPatient, newName, placing }: BesideForm) {
  const { patient, lines, discount, serviceCharge } = form;
  const { saved, isSaving } = placing;
  const patientName = patient?.name ?? newName;
  const testCount = lines.length;
  const hasAmount = discount.value.trim() !== '' || serviceCharge.trim() !== '';
  const hasDraft = !saved && (patient !== null || typesPatient || testCount > 0 || hasAmount);
  useDraft(shell?.reportDraft ?? silent, hasDraft);
  const tell = useEffectEvent(onSummary);
  useEffect(() => {
    tell({ patientName, testCount, hasDraft, saved, isSaving });
  }, [patientName, testCount, hasDraft, saved, isSaving]);
}

/** Announces the chosen patient and each added test to screen readers. */
function useSaidForm({ patient, lines }: CounterForm) {
  const sayRef = useRef<Say>(null);
  const say = useCallback<Say>(text => sayRef.current?.(text), []);
  const before = useRef<Pick<CounterForm, 'patient' | 'lines'>>({ patient: null, lines: [] });
  useEffect(() => {
    const known = new Set(before.current.lines.map(({ item }) => lineKey(item)));
    const news = lines.flatMap(({ item }) => (known.has(lineKey(item)) ? [] : itemText(item)));
    if (patient && patient !== before.current.patient) news.unshift(patientLine(patient));
    before.current = { patient, lines };
    if (news.length > 0) say(news.join(', '));
  }, [patient, lines, say]);
  return { sayRef, say };
}

/**
 * Keeps the focus inside the form when the focused button is disabled or removed. Otherwise the form's shortcuts would not work.
 */
function useFocusNeverLost() {
  const area = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // If the focus is lost, it moves back to the form. This check needs a timeout, because no field has the focus for a moment
    // when the user goes to another field.
    const timer = setTimeout(() => {
      if (isFocusLost() && area.current?.checkVisibility()) area.current.focus({ preventScroll: true });
    });
    return () => clearTimeout(timer);
  });
  return area;
}

function idleText({ patient, lines }: CounterForm): string | null {
  if (!patient) return lines.length > 0 ? 'Pick a patient to save' : 'Pick a patient and add a test to save';
  return lines.length > 0 ? null : 'Add a test to save';
}

/** The samples to collect, and when the whole report will be ready. */
function Promised({ quote, timeZone }: { quote: PricedDraft; timeZone: string }) {
  // Non-breaking spaces keep each count on the same line as its sample.
  const samples = samplesText(quote).replaceAll('1 × ', '1\u00A0×\u00A0');
  return (
    <>
      {samples && (
        <>
          Samples: <b className="text-ink">{samples}</b> ·{' '}
        </>
      )}
      {quote.readyAt ? (
        <>
          Report ready by <b className="text-ink">{formatReadyAt(quote.readyAt, new Date(), timeZone)}</b>
        </>
      ) : (
        'No turnaround target'
      )}
    </>
  );
}
