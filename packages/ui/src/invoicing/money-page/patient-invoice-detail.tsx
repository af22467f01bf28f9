import type { PatientInvoiceView } from '@orvane/application';
import type { PatientInvoiceMoneyState } from '@orvane/domain';
import type { Bridge, CounterLimits, HeldInvoicingSetup } from '@orvane/requests';
import { Loading, Notice, Page, PageChrome } from '@orvane/ui-kit';
import { type ReactNode, type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { FlagBanner } from '../../flags/flag-banner.tsx';
import { useKeysFromOpenRow } from '../../keys/use-keys-from-open-row.ts';
import { useLostFocus } from '../../keys/use-lost-focus.ts';
import { focusPanel, usePanelFocus } from '../../keys/use-panel-focus.ts';
import { useScreenKeys } from '../../keys/use-screen-keys.ts';
import type { ShellLink } from '../../menu/shell-link.ts';
import { type DocumentsBridge, NO_DOCUMENTS, usePatientInvoiceDocuments } from '../../printing/use-patient-invoice-documents.tsx';
import { type Say, ScreenReaderStatus } from '../../reading/screen-reader-status.tsx';
import { useReloadCounter } from '../../reading/use-reload-counter.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { useReportUnsavedWork } from '../../saving/use-report-unsaved-work.ts';
import { formatRupees } from '../../words/money-text.ts';
import { CancelPatientInvoice } from './cancel-patient-invoice.tsx';
import { buildInvoiceMoneyView } from './invoice-money.ts';
import { MoneyColumn } from './money-column.tsx';
import type { MoneyFormProps, MoneyStep } from './money-form.ts';
import { historyOf } from './money-history.ts';
import { handleMoneyKeys } from './money-keys.ts';
import { InvoiceActionsExceptPayment, InvoiceItemsAndPayments, MoneyHeading } from './money-page.tsx';
import { PatientRefund } from './patient-refund.tsx';
import { PaymentShortcutWhileLoading } from './payment-shortcut-while-loading.tsx';
import { TakePatientPayment } from './take-patient-payment.tsx';
import { usePatientInvoice } from './use-patient-invoice.ts';

export type PatientInvoiceDetailProps = {
  api: Pick<
    Bridge,
    'getPatientInvoice' | 'takePatientPayment' | 'givePatientRefund' | 'cancelPatientInvoice' | 'confirmSensitive'
  >;
  patientInvoiceId: string;
  /** The name of the page that contains the invoice, such as "Patients". It is used in the label of the back button. */
  title: string;
  setup: HeldInvoicingSetup;
  settings: CounterLimits;
  /** Whether the user may take payments and give refunds. */
  canPay: boolean;
  canCancel: boolean;
  /** Called when the user presses Esc or the back button. */
  onBack: () => void;
  /** `page` fills the screen. `column` is narrow, and is shown beside the progress of the invoice's tests. */
  layout?: 'page' | 'column';
  backArrow?: boolean;
  backLabel?: string;
  /** Each increase of this number moves the focus to the invoice. */
  focusAsk?: number;
  /**
   * True if the user pressed the payment shortcut before the invoice was loaded. The payment dialog then opens as soon as
   * possible.
   */
  paysFirst?: boolean;
  /** Called with a description of unsaved input, or null if there is none. */
  onDraft?: (words: string | null) => void;
  shell: Pick<ShellLink, 'statusChanged' | 'reportDraft' | 'onSynced'>;
  /** The functions for printing and sending invoices. Undefined for users who may not do that. */
  documents?: DocumentsBridge | undefined;
};

/** The money of one invoice: its total, its payments, and the actions to pay, refund or cancel. */
export function PatientInvoiceDetail(props: PatientInvoiceDetailProps) {
  // The `key` resets the state for each invoice. Otherwise the payment dialog could show the balance of another invoice.
  return <Detail key={props.patientInvoiceId} {...props} />;
}

function Detail(props: PatientInvoiceDetailProps) {
  const [step, setStep] = useState<MoneyStep | null>(null);
  const { round, place } = useReloadCounter(props.shell);
  // While a dialog is open, the invoice isn't reloaded. Changes are loaded once the dialog is closed.
  const [version, setVersion] = useState(round);
  if (step === null && version !== round) setVersion(round);
  const reading = usePatientInvoice(props.api, props.patientInvoiceId, { version });
  const [paysFirst, payFirst] = useState(props.paysFirst ?? false);
  // After an error the payment dialog must not open by itself. The user may no longer expect it.
  if (paysFirst && reading.problem) payFirst(false);
  const isReading = !reading.view && !reading.problem;
  const panel = usePanelFocus<HTMLDivElement>({
    ask: props.focusAsk ?? 1,
    isReady: !isReading,
    change: reading.view ? 'read' : 'not read',
  });
  return (
    <div ref={place} className="h-full">
      {isReading && props.canPay && <PaymentShortcutWhileLoading isAsked={paysFirst} onAsk={() => payFirst(true)} />}
      <Invoice {...props} {...reading} paysFirst={paysFirst} step={step} onStep={setStep} panel={panel} />
    </div>
  );
}

type InvoiceProps = PatientInvoiceDetailProps &
  ReturnType<typeof usePatientInvoice> & {
    /** The open dialog, or null. */
    step: MoneyStep | null;
    onStep: (step: MoneyStep | null) => void;
    /** Gets the focus when the invoice is opened. */
    panel: RefObject<HTMLDivElement | null>;
  };

function Invoice({ view, problem, ...props }: InvoiceProps) {
  if (view) return <ReadInvoice {...props} view={view} problem={problem} />;
  if (problem) return <UnreadInvoice {...props} problem={problem} />;
  if (props.layout === 'column') return <Loading from="computer" />;
  return (
    <Frame {...props}>
      <Loading from="computer" shape="record" />
    </Frame>
  );
}

function UnreadInvoice({ problem, panel, ...props }: Omit<InvoiceProps, 'view'> & { problem: string }) {
  const words = <Notice tone="problem">{problem}</Notice>;
  if (props.layout === 'column') return words;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: The element handles the shortcuts of the controls inside it.
    <div ref={panel} tabIndex={-1} className="h-full outline-none" onKeyDown={event => handleMoneyKeys(event, props)}>
      <Frame {...props}>{words}</Frame>
    </div>
  );
}

// Without a `headerSlot`, the heading and buttons stay in the invoice's pane. The title is hidden, because the surrounding page
// already shows it.
const IN_PANE = { titleShown: false };

type FrameProps = Pick<PatientInvoiceDetailProps, 'title' | 'backArrow' | 'backLabel' | 'onBack'> & {
  heading?: ReactNode;
  actions?: ReactNode;
  children: ReactNode;
};

function Frame({ title, backArrow = true, backLabel, onBack, heading, actions, children }: FrameProps) {
  const back = { label: backLabel ?? `Back to ${title.toLowerCase()}`, onBack, escape: true };
  return (
    <PageChrome value={IN_PANE}>
      <Page title={title} heading={heading} actions={actions} back={backArrow ? back : undefined}>
        {children}
      </Page>
    </PageChrome>
  );
}

const TYPED: Record<MoneyStep, string> = {
  pay: 'The payment typed',
  refund: 'The refund typed',
  cancel: 'The cancellation typed',
};

const AFTER_DIALOG_MS = 100;

function ReadInvoice(props: InvoiceProps & { view: PatientInvoiceView }) {
  const { api, view, problem, follow, step, onStep, setup, settings, shell, onDraft, onBack, panel } = props;
  const { layout = 'page', focusAsk = 1 } = props;
  const { patientInvoice, records, patient, orderAndHandoverIds } = view;
  const [hasTyping, setTyping] = useState(false);
  const [cancelling, setCancelling] = useState(false);

  const documents = usePatientInvoiceDocuments({
    layout,
    api: props.documents ?? NO_DOCUMENTS,
    patientInvoiceId: patientInvoice.id,
    number: patientInvoice.number,
    phone: patient?.phone ?? null,
    takesFocus: focusAsk > 0,
  });
  const hasDocuments = Boolean(props.documents && patient);

  const money = buildInvoiceMoneyView(view, setup, props);
  const typed = step && hasTyping ? TYPED[step] : null;
  useReportUnsavedWork(onDraft, typed);
  useDraft(shell.reportDraft, typed !== null && step !== 'pay');

  // When printing starts, the pressed button is disabled and loses the focus.
  useLostFocus(`${step} ${documents.items.map(({ disabled }) => disabled)}`, () => focusPanel(panel.current));

  const sayRef = useRef<Say>(null);
  const begin = (next: MoneyStep) => step === null && onStep(next);
  // biome-ignore lint/correctness/useExhaustiveDependencies: Later changes must not open the payment dialog again.
  useLayoutEffect(() => {
    if (props.paysFirst && money.payable) begin('pay');
  }, []);
  const dialog = {
    api,
    patientInvoiceId: patientInvoice.id,
    onDraft: setTyping,
    /** The dialogs for payments and refunds copy this balance when they open. Later changes don't affect them. */
    state: view.state,
    onChanged: follow,
    onClose: () => onStep(null),
    onSaved(state: PatientInvoiceMoneyState) {
      onStep(null);
      shell.statusChanged();
      follow(state);
      // Screen readers ignore the page while the dialog is open. So the payment is announced after the dialog has closed.
      if (step === 'pay') {
        setTimeout(() => sayRef.current?.(`Payment taken. Balance due ${formatRupees(state.balanceDuePaise)}.`), AFTER_DIALOG_MS);
      }
    },
  };
  const form: MoneyFormProps = {
    view,
    money,
    history: historyOf(view, setup, settings.timeZone),
    documents: hasDocuments ? documents : null,
    begin,
    above: (
      <>
        <FlagBanner
          ids={[patientInvoice.id, ...records.map(({ id }) => id), ...orderAndHandoverIds]}
          timeZone={settings.timeZone}
        />
        {hasDocuments && documents.panel}
      </>
    ),
    problem,
    cancelling,
    place: panel,
  };

  const pane = useRef<HTMLDivElement>(null);
  const hearKeys = (event: Parameters<typeof handleMoneyKeys>[0]) =>
    handleMoneyKeys(event, { onBack, onPay: money.payable ? () => begin('pay') : undefined });
  // The shortcuts also work if no element has the focus. Esc is left to the surrounding screen.
  useScreenKeys(pane, event => event.target === document.body && event.key !== 'Escape' && hearKeys(event));
  useKeysFromOpenRow(pane, hearKeys);

  return (
    // `tabIndex` lets a click between the controls focus this element. Otherwise, Esc wouldn't reach `hearKeys`.
    // biome-ignore lint/a11y/noStaticElementInteractions: The element handles the shortcuts of the controls inside it.
    <div ref={pane} tabIndex={-1} className="h-full outline-none" onKeyDown={hearKeys}>
      {layout === 'column' ? (
        <MoneyColumn {...form} />
      ) : (
        <Frame {...props} heading={<MoneyHeading {...form} />} actions={<InvoiceActionsExceptPayment {...form} />}>
          <InvoiceItemsAndPayments {...form} />
        </Frame>
      )}
      <ScreenReaderStatus sayRef={sayRef} />
      {step === 'pay' && <TakePatientPayment {...dialog} setup={setup} />}
      {step === 'refund' && <PatientRefund {...dialog} setup={setup} limitPaise={settings.refundLimitPaise} />}
      {step === 'cancel' && (
        <CancelPatientInvoice {...dialog} number={patientInvoice.number} hasResults={view.hasResults} onSaving={setCancelling} />
      )}
    </div>
  );
}
