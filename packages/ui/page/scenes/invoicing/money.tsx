/*
 * Defines scenes for the money side of a patient invoice, each built from one fixed view of an
 * invoice and its entries. The view supplies both the fake server's answers and the id that
 * `Detail` asks for, so the two agree. `shown` places the detail beside a list of invoices, and
 * `inColumn` places it in a side column next to other content. Several views are shared by both
 * layouts, which makes them comparable.
 */
import type { PatientInvoiceView } from '@orvane/application';
import { Mailbox, Page } from '@orvane/ui-kit';
import { SideColumn, SideColumnLayout } from '../../../src/finance/side-column.tsx';
import {
  PatientInvoiceDetail,
  type PatientInvoiceDetailProps,
} from '../../../src/invoicing/money-page/patient-invoice-detail.tsx';
import { cancellation, decision, invoice, invoiceView, item, moneyAnswers, payment, refund } from '../../made-up-invoice-view.ts';
import { INVOICING_SETUP } from '../../made-up-lab.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

/**
 * These modes replace the ones in `INVOICING_SETUP`. One of them is hidden, so the scenes cover
 * both states.
 */
const SETUP = {
  ...INVOICING_SETUP,
  paymentModes: [
    { code: 'upi', name: 'UPI', hidden: false },
    { code: 'cash', name: 'Cash', hidden: false },
    { code: 'card', name: 'Card', hidden: true },
  ],
};
/**
 * The limits are 10 percent for a discount, as 1000 basis points, and 500 rupees for a refund, as
 * 50,000 paise.
 */
const LIMITS = { discountLimitBp: 1000, refundLimitPaise: 50_000, timeZone: 'Asia/Kolkata' };

const PAPERS: Scene['answers'] = {
  printPatientInvoice: { outcome: 'printed' },
  savePatientInvoice: { saved: true },
  // The phone is handed back unchanged, so the caller sees the number it sent to.
  sendPatientInvoice: (_, phone) => ({ confirmId: 'chat', phone }),
  confirmPrinted: undefined,
  confirmSent: undefined,
};

const answers = (view: PatientInvoiceView): Scene['answers'] => ({ ...PAPERS, ...moneyAnswers(view) });

/**
 * The links that the scene itself supplies are left out, so a change cannot replace them.
 */
type Change = Partial<Omit<PatientInvoiceDetailProps, keyof SceneLinks>>;

/**
 * `change` is spread last and overrides the standard props. `WithoutDrawer` replaces `setup` this
 * way.
 */
function Detail({ api, shell, note, id, ...change }: SceneLinks & Change & { id: string }) {
  return (
    <PatientInvoiceDetail
      api={api}
      patientInvoiceId={id}
      title="Invoices"
      setup={SETUP}
      settings={LIMITS}
      canPay
      canCancel
      backArrow={false}
      onBack={() => note('back')}
      onDraft={words => note('typed', words)}
      shell={shell}
      documents={api}
      {...change}
    />
  );
}

/**
 * The second parameter is the position in the array, so Asha Pillai gets the id "0", which `shown`
 * selects.
 */
const ROWS = ['Asha Pillai', 'Ravi Menon'].map((title, id) => ({ id: String(id), label: title, title }));

/** Shows an invoice's payments next to a list, as in the application. */
const shown = (view: PatientInvoiceView, change: Change = {}): Scene => ({
  whole: true,
  answers: answers(view),
  shows: links => (
    <Page title="Invoices">
      <Mailbox label="Invoices" items={ROWS} selected="0" onSelect={() => {}}>
        <Detail {...links} id={view.patientInvoice.id} {...change} />
      </Mailbox>
    </Page>
  ),
});

const inColumn = (view: PatientInvoiceView, change: Change = {}): Scene => ({
  whole: true,
  answers: answers(view),
  shows: links => (
    <SideColumnLayout
      side={
        <SideColumn label="Money">
          <Detail {...links} id={view.patientInvoice.id} layout="column" {...change} />
        </SideColumn>
      }
    >
      <p>The invoice’s lab work</p>
    </SideColumnLayout>
  ),
});

const LONG = [
  item(1, 'CBC', 'Complete blood count with peripheral smear and reticulocyte count', 350, { priority: 'urgent' }),
  item(2, 'HIST', 'Histopathology of a large specimen with special stains and immunohistochemistry markers', 12_500),
  item(3, 'FBS', 'Glucose, fasting', 70.5),
];
/**
 * `as const` keeps `kind` as the literal 'percent' instead of a general string. The 1000 basis
 * points equal the discount limit in `LIMITS`.
 */
const TENTH = { kind: 'percent', basisPoints: 1000, reasonCode: null, note: null } as const;

const OWING = invoiceView(invoice(), [payment(1, 100)]);
/**
 * The discount is a tenth of the items: 350 + 12,500 + 70.50 is 12,920.50 rupees, and a tenth of
 * that is 1292.05, or 129,205 paise. The service charge is not part of that sum.
 */
const PENDING = invoiceView(
  invoice({
    items: LONG,
    discount: TENTH,
    discountStatus: 'pending',
    discountPaise: 129_205,
    serviceChargePaise: 10_000,
    patientInvoiceDoctorName: 'Venkatanarasimharajuvaripeta Subrahmanyan',
  }),
  [payment(1, 5000, 'upi')],
  { patient: { name: 'Thekkekuttukaranveettil Muhammed Abdurahiman Kunjalikutty', phone: '+91 98470 12345' } },
);
/**
 * A tenth of 350 rupees is 35, or 3500 paise, so the payment of 315 covers the discounted price.
 * The refusal takes the discount away and leaves 35 rupees open.
 */
const REFUSED = invoiceView(invoice({ discount: TENTH, discountStatus: 'pending', discountPaise: 3500 }), [
  payment(1, 315),
  decision(2, 'refused'),
]);
/**
 * Two payments of 350 make 700 rupees. The 350 paid too much is below the refund limit of 500.
 */
const PAID_TWICE = invoiceView(invoice(), [payment(1, 350), payment(2, 350, 'upi')]);
/**
 * The entries are numbered in the order they happened. Of the 350 rupees paid, 100 went back after
 * the cancellation, so 250 are still held.
 */
const CANCELLED = invoiceView(invoice(), [
  payment(1, 350),
  cancellation(2, 'The patient could not stay'),
  refund(3, 100, 'Part of it'),
]);
const ON_ACCOUNT = invoiceView(invoice({ clientPays: true, clientId: 'kayal' }));

export const Owing = shown(OWING);
export const Paid = shown(invoiceView(invoice(), [payment(1, 350)]));
export const PaidWithResults = shown(invoiceView(invoice(), [payment(1, 350)], { hasResults: true }));
export const Pending = shown(PENDING);
export const Refused = shown(REFUSED);
export const RefundDue = shown(PAID_TWICE);
export const Cancelled = shown(CANCELLED);
export const ClientPays = shown(ON_ACCOUNT);
export const Unheld = shown(invoiceView(invoice(), [], { patient: null }));
/**
 * Spreading `SETUP` keeps the payment modes, so only the code is missing.
 */
export const WithoutDrawer = shown(invoiceView(), { setup: { ...SETUP, invoiceCode: null } });

export const ColumnOwing = inColumn(OWING);
export const ColumnPending = inColumn(PENDING);
export const ColumnRefused = inColumn(REFUSED);
export const ColumnRefundDue = inColumn(PAID_TWICE);
export const ColumnClientPays = inColumn(ON_ACCOUNT);
