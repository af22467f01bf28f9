/*
 * Shows DeskInvoice in the frame it has in use: a page, a mailbox with two rows and hidden page
 * titles. Each scene joins two separate sources, a work line with the tests and an invoice view
 * with the money. The line goes in as a prop, while the view feeds the fake answers that the API
 * calls get. A fact that concerns both, such as a cancellation or a paying client, therefore has
 * to be set in both.
 */
import type { PatientInvoiceView, WorkInvoiceLine } from '@orvane/application';
import { Button, Mailbox, Page, PageChrome } from '@orvane/ui-kit';
import { PatientInvoiceDetail } from '../../../src/invoicing/money-page/patient-invoice-detail.tsx';
import { DeskInvoice, type DeskInvoiceProps } from '../../../src/laboratory/work-item/desk-invoice.tsx';
import { cancellation, invoice, invoiceView, item, moneyAnswers, payment, refund } from '../../made-up-invoice-view.ts';
import { at, lineTest } from '../../made-up-invoices.ts';
import { INVOICING_SETUP } from '../../made-up-lab.ts';
import { invoiceOf } from '../../made-up-steps.ts';
import type { Scene } from '../../scene.ts';

/**
 * The const assertion keeps 'outlab' as a literal type instead of a plain string.
 */
const OUTLAB = { id: 'metro', name: 'Metro Reference Laboratories', kind: 'outlab' } as const;
const TESTS = [
  { test: lineTest('CBC', 'released'), name: 'Complete blood count' },
  { test: lineTest('VITD', 'collected', { source: OUTLAB }), name: 'Vitamin D, 25-hydroxy' },
  { test: lineTest('URINE', 'waiting', { sampleType: 'Urine' }), name: 'Urine routine with microscopy of the sediment' },
  { test: lineTest('TSH', 'submitted'), name: 'Thyroid stimulating hormone' },
];
const CODES = 'HB TC DC ESR PLT PCV RBS FBS PPBS UREA CREAT URIC CHOL TG HDL LDL BILT ALT AST ALP'.split(' ');

const lineOf = (tests: typeof TESTS, change: Partial<WorkInvoiceLine> = {}) => invoiceOf(7, tests, change).line;
/**
 * Items count from 1, and the four at 400 rupees add up to 1,600.
 */
const items = TESTS.map(({ test, name }, index) => item(index + 1, test.shortCode, name, 400));

/**
 * The position becomes the id, so the selected row "0" is Asha Pillai.
 */
const ROWS = ['Asha Pillai', 'Ravi Menon'].map((title, id) => ({ id: String(id), label: title, title }));

type Change = Partial<Omit<DeskInvoiceProps, 'api' | 'line'>>;

/**
 * The clock stands at 12:00, so a readyAt of 18:00 is six hours ahead and one of 11:00 is an hour
 * past. The change is spread last and can replace any prop set before it. Without withColumn,
 * money is false and no payment column is drawn.
 */
const shown = (line: WorkInvoiceLine, view: PatientInvoiceView, change: Change = {}, withColumn = false): Scene => ({
  whole: true,
  answers: moneyAnswers(view),
  // The negative margin pulls the invoice out by 0.75rem on each side. The added 1.5rem of height
  // makes up for the top and bottom parts, so that the invoice still reaches the lower edge.
  shows: ({ api, shell, note }) => (
    <Page title="Invoices">
      <Mailbox label="Invoices" items={ROWS} selected="0" onSelect={() => {}}>
        <PageChrome value={{ titleShown: false }}>
          <div className="-m-3 h-[calc(100%+1.5rem)]">
            <DeskInvoice
              api={api}
              line={line}
              timeZone="Asia/Kolkata"
              now={new Date(at('12:00'))}
              canCollect
              collecting={false}
              onCollect={() => note('collect')}
              onPayments={() => note('payments')}
              money={
                withColumn && (
                  <PatientInvoiceDetail
                    api={api}
                    patientInvoiceId={view.patientInvoice.id}
                    title="Invoices"
                    setup={INVOICING_SETUP}
                    settings={{ discountLimitBp: 0, refundLimitPaise: null, timeZone: 'Asia/Kolkata' }}
                    canPay
                    canCancel
                    onBack={() => note('back')}
                    layout="column"
                    shell={shell}
                  />
                )
              }
              {...change}
            />
          </div>
        </PageChrome>
      </Mailbox>
    </Page>
  ),
});

/**
 * 16,000 paise are 160 rupees, so 1,600 less 160 leaves 1,440 to pay.
 */
const discounted = invoice({ items, discountPaise: 16_000 });

/**
 * Two payments, 500 and 100, make 600 of the 1,440, so 840 rupees are still owed.
 */
export const Owing = shown(
  lineOf(TESTS, { readyAt: at('18:00') }),
  invoiceView(discounted, [payment(1, 500), payment(2, 100, 'upi', '10:05')]),
  {
    actions: (
      <>
        <Button size="sm">Print report</Button>
        <Button size="sm">Send report</Button>
      </>
    ),
  },
);
/**
 * The line has its own two tests here, but the bill keeps the four shared items and is paid in
 * full with 1,440.
 */
export const NewSampleNeeded = shown(
  lineOf([
    { test: lineTest('CREAT', 'waiting', { rejectReason: 'Haemolysed: pink serum' }), name: 'Creatinine' },
    { test: lineTest('CBC', 'released'), name: 'Complete blood count' },
  ]),
  invoiceView(discounted, [payment(1, 1440)]),
);
/**
 * The empty object only fills the place of the change, so that the fourth argument can ask for the
 * payment column.
 */
export const WithMoney = shown(lineOf(TESTS, { readyAt: at('11:00') }), invoiceView(discounted, [payment(1, 500)]), {}, true);
/**
 * Of the 1,440 rupees paid, 440 went back, so 1,000 stay with the lab after the cancellation.
 */
export const Cancelled = shown(
  lineOf(TESTS, { cancelled: true, stage: 'cancelled', patientNow: { sex: 'male', age: { value: 35, unit: 'years' } } }),
  invoiceView(discounted, [payment(1, 1440), cancellation(2, 'Left'), refund(3, 440, 'Part of it')]),
);
export const ClientPays = shown(
  lineOf(TESTS, { clientPays: true, clientName: 'Kayal Mother and Child Clinic' }),
  invoiceView(invoice({ items, clientPays: true })),
);
/**
 * Twenty items of 400 make 8,000 rupees, and the service charge of 5,000 paise adds 50.
 */
export const TwentyTests = shown(
  lineOf(CODES.map(code => ({ test: lineTest(code, 'waiting'), name: `Test of ${code.toLowerCase()}` }))),
  invoiceView(invoice({ items: CODES.map((code, index) => item(index, code, code, 400)), serviceChargePaise: 5000 })),
);
