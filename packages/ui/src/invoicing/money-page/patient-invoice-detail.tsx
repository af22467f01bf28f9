import type { PatientInvoiceView } from '@orvane/application';
import type { PatientInvoiceMoneyState } from '@orvane/domain';
import type { Bridge, CounterLimits, HeldInvoicingSetup } from '@orvane/requests';
import { Loading, Notice, Page, PageChrome } from '@orvane/ui-kit';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { FlagBanner } from '../../flags/flag-banner.tsx';
import type { ShellLink } from '../../frame/shell-link.ts';
import { useOpenRowKeys } from '../../keys/use-open-row-keys.ts';
import { useScreenKeys } from '../../keys/use-screen-keys.ts';
import { type DocumentsBridge, NO_DOCUMENTS, usePatientInvoiceDocuments } from '../../printing/use-patient-invoice-documents.tsx';
import { SaidLine, type Say } from '../../reading/said-line.tsx';
import { useRounds } from '../../reading/use-rounds.ts';
import { useDraft } from '../../records/use-draft.ts';
import { useTypedWords } from '../../saving/use-typed-words.ts';
import { formatRupees } from '../../words/money-text.ts';
import { CancelPatientInvoice } from './cancel-patient-invoice.tsx';
import { EarlyPayment } from './early-payment.tsx';
import { moneyOf } from './invoice-money.ts';
import { MoneyColumn } from './money-column.tsx';
import type { MoneyFormProps, MoneyStep } from './money-form.ts';
import { historyOf } from './money-history.ts';
import { hearMoneyKeys } from './money-keys.ts';
import { MoneyActions, MoneyBody, MoneyHeading } from './money-page.tsx';
import { PatientRefund } from './patient-refund.tsx';
import { TakePatientPayment } from './take-patient-payment.tsx';
import { useKeptFocus } from './use-kept-focus.ts';
import { usePatientInvoice } from './use-patient-invoice.ts';

export type PatientInvoiceDetailProps = {
  api: Pick<
    Bridge,
    'getPatientInvoice' | 'takePatientPayment' | 'givePatientRefund' | 'cancelPatientInvoice' | 'confirmSensitive'
  >;
  patientInvoiceId: string;
  /** The screen that shows it. */
  title: string;
  setup: HeldInvoicingSetup;
  settings: CounterLimits;
  /** May take payments and give refunds. */
  canPay: boolean;
  canCancel: boolean;
  /** What Esc does. */
  onBack: () => void;
  /** A whole page, or a column beside the invoice's lab work. */
  layout?: 'page' | 'column';
  backArrow?: boolean;
  backLabel?: string;
  /** Each one above 0 brings the focus here. */
  focusAsk?: number;
  /** The payment was asked for before the invoice could be shown: it opens as soon as it can. */
  paysFirst?: boolean;
  /** Hears in words what is typed and not saved. */
  onDraft?: (words: string | null) => void;
  shell: Pick<ShellLink, 'statusChanged' | 'reportDraft' | 'onSynced'>;
  /** Only for people who may print and send invoices. */
  documents?: DocumentsBridge | undefined;
};

/** One invoice from its money side: what it came to, what was paid, and the steps that settle it. */
export function PatientInvoiceDetail(props: PatientInvoiceDetailProps) {
  // Anew for each invoice, or one invoice's balance would stand over the payment for another.
  return <Detail key={props.patientInvoiceId} {...props} />;
}

function Detail(props: PatientInvoiceDetailProps) {
  const [step, setStep] = useState<MoneyStep | null>(null);
  const { round, place } = useRounds(props.shell);
  // Under an open dialog the invoice stays as it was; what has come meanwhile is read once that closes.
  const [version, setVersion] = useState(round);
  if (step === null && version !== round) setVersion(round);
  const reading = usePatientInvoice(props.api, props.patientInvoiceId, { version });
  const [openedFrom] = useState(() => document.activeElement);
  const [paysFirst, payFirst] = useState(props.paysFirst ?? false);
  // Much later it would open unasked.
  if (paysFirst && reading.problem) payFirst(false);
  const isReading = !reading.view && !reading.problem;
  return (
    <div ref={place} className="h-full">
      {isReading && props.canPay && <EarlyPayment isAsked={paysFirst} onAsk={() => payFirst(true)} />}
      <Invoice {...props} {...reading} paysFirst={paysFirst} step={step} onStep={setStep} openedFrom={openedFrom} />
    </div>
  );
}

type InvoiceProps = PatientInvoiceDetailProps &
  ReturnType<typeof usePatientInvoice> & {
    /** Whose dialog is open. */
    step: MoneyStep | null;
    onStep: (step: MoneyStep | null) => void;
    openedFrom: Element | null;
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

function UnreadInvoice({ problem, focusAsk = 1, ...props }: PatientInvoiceDetailProps & { problem: string }) {
  const place = useKeptFocus<HTMLDivElement>({ ask: focusAsk, step: '' });
  const words = <Notice tone="problem">{problem}</Notice>;
  if (props.layout === 'column') return words;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: hears the keys of what stands in it
    <div ref={place} tabIndex={-1} className="h-full outline-none" onKeyDown={event => hearMoneyKeys(event, props)}>
      <Frame {...props}>{words}</Frame>
    </div>
  );
}

// Without slots: its header stays with the invoice, whatever frame is further out.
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
  const { api, view, problem, follow, step, onStep, setup, settings, shell, onDraft, onBack } = props;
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

  const money = moneyOf(view, setup, props);
  const typed = step && hasTyping ? TYPED[step] : null;
  useTypedWords(onDraft, typed);
  useDraft(shell.reportDraft, typed !== null && step !== 'pay');

  const place = useKeptFocus<HTMLDivElement>({
    openedFrom: props.openedFrom,
    ask: focusAsk,
    // Its printing counts: the pressed button is off meanwhile.
    step: `${step} ${documents.items.map(({ disabled }) => disabled)}`,
  });

  const sayRef = useRef<Say>(null);
  /** Another step would take the place of a cancellation that is being sent. */
  const begin = (next: MoneyStep) => step === null && onStep(next);
  // Only an invoice that was opened to be paid begins with the payment. Later changes must not open it again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: See above.
  useLayoutEffect(() => {
    if (props.paysFirst && money.payable) begin('pay');
  }, []);
  const dialog = {
    api,
    patientInvoiceId: patientInvoice.id,
    onDraft: setTyping,
    /** What it is decided on. */
    state: view.state,
    onChanged: follow,
    onClose: () => onStep(null),
    onSaved(state: PatientInvoiceMoneyState) {
      onStep(null);
      shell.statusChanged();
      follow(state);
      // Under the dialog the line can't be heard, so it speaks once that is gone.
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
    place,
  };

  const pane = useRef<HTMLDivElement>(null);
  const hearKeys = (event: Parameters<typeof hearMoneyKeys>[0]) =>
    hearMoneyKeys(event, { onBack, onPay: money.payable ? () => begin('pay') : undefined });
  // The link that opened the invoice may be gone, and the focus with it. Esc then belongs to whatever stands around the invoice.
  useScreenKeys(pane, event => event.target === document.body && event.key !== 'Escape' && hearKeys(event));
  useOpenRowKeys(pane, hearKeys);

  return (
    // Takes the focus of a click on empty ground, so that the keys go on working.
    // biome-ignore lint/a11y/noStaticElementInteractions: hears the keys of what stands in it
    <div ref={pane} tabIndex={-1} className="h-full outline-none" onKeyDown={hearKeys}>
      {layout === 'column' ? (
        <MoneyColumn {...form} />
      ) : (
        <Frame {...props} heading={<MoneyHeading {...form} />} actions={<MoneyActions {...form} />}>
          <MoneyBody {...form} />
        </Frame>
      )}
      <SaidLine sayRef={sayRef} />
      {step === 'pay' && <TakePatientPayment {...dialog} setup={setup} />}
      {step === 'refund' && <PatientRefund {...dialog} setup={setup} limitPaise={settings.refundLimitPaise} />}
      {step === 'cancel' && <CancelPatientInvoice {...dialog} number={patientInvoice.number} onSaving={setCancelling} />}
    </div>
  );
}
