/*
 * Shows ReportPanel for reports that differ in tests, money owed and way of handing over. The
 * prepared report comes from the fake answers, while the invoice line and the phone are props, so
 * the two can change separately. Most scenes go through shown, which passes its props to Panel,
 * where they win over the defaults. The last scene keeps the line and phone in state, to show what
 * happens when they change under an open panel.
 */
import type { WorkInvoiceLine } from '@orvane/application';
import type { PreparedReport } from '@orvane/requests';
import { Button, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import { SideColumn, SideColumnLayout } from '../../../src/finance/side-column.tsx';
import { ReportPanel, type ReportPanelProps } from '../../../src/laboratory/report/report-panel.tsx';
import { invoiceLine, lineTest } from '../../made-up-invoices.ts';
import { CREATININE, HAEMOGLOBIN, preparedReport, reportTest } from '../../made-up-report.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

const LINE = invoiceLine(7, { tests: [lineTest('HB', 'released'), lineTest('CREAT', 'released')] });

type Change = Partial<Omit<ReportPanelProps, 'api'>>;

/**
 * The shell is taken out under another name so that the spread below doesn't pass it to
 * ReportPanel. The spread comes last, so a prop that is set to undefined also removes a default
 * handler.
 */
function Panel({ api, shell: _, note, ...props }: SceneLinks & Change) {
  return (
    <ReportPanel
      api={api}
      phone={LINE.patient.phone}
      patientInvoiceId={LINE.patientInvoiceId}
      line={LINE}
      start="print"
      onTakePatientPayment={() => note('take payment')}
      onDone={words => note('done', words)}
      onClose={() => note('close')}
      onDraft={words => note('typed', words)}
      {...props}
    />
  );
}

const answers = (report: PreparedReport): Scene['answers'] => ({
  prepareReport: report,
  // Spreading a false or undefined handOver adds nothing, so the reply has opened only if a
  // handover was asked for.
  printReport: (_, __, ___, handOver) => ({ outcome: 'opened', ...(handOver && { opened: { confirmId: 'print' } }) }),
  saveReport: { saved: true },
  // The reply repeats the phone from the request, so the panel gets back the number it sent to.
  sendReport: (_, __, phone) => ({ confirmId: 'chat', phone }),
  handOverReport: undefined,
  confirmPrinted: undefined,
  confirmSent: undefined,
});

const shown = (report: PreparedReport, props: Change = {}): Scene => ({
  answers: answers(report),
  shows: links => <Panel {...links} {...props} />,
});

const CODES = 'HB TC DC ESR PLT PCV RBS FBS PPBS UREA CREAT URIC CHOL TG HDL LDL BILT ALT AST ALP'.split(' ');

export const Whole = shown(preparedReport());
export const OneTest = shown(preparedReport({ tests: [reportTest('TSH', 'Thyroid stimulating hormone', 2)] }));
/**
 * Indexes 0, 7 and 14 leave no remainder, so HB, FBS and HDL get 3 and the other 17 tests get 1.
 */
export const TwentyTests = shown(
  preparedReport({
    tests: CODES.map((code, index) => reportTest(code, `Test of ${code.toLowerCase()}`, index % 7 ? 1 : 3)),
    pending: ['Histopathology of a large specimen with special stains', 'Thyroid stimulating hormone'],
  }),
);
export const NothingReleased = shown(preparedReport({ tests: [], pending: ['Haemoglobin'] }), { start: 'whatsapp' });
/**
 * 35,000 paise are 350 rupees.
 */
export const Owing = shown(preparedReport({ balanceDuePaise: 35_000 }));
export const OwingSent = shown(preparedReport({ balanceDuePaise: 35_000 }), { start: 'whatsapp' });
/**
 * The waiting discount is as large as the balance, so it would cover all of the 625 rupees.
 */
export const DiscountWaits = shown(preparedReport({ balanceDuePaise: 62_500, waitingDiscountPaise: 62_500 }));
/**
 * Here the discount covers 12,500 of 62,500 paise, and 50,000 are owed whatever is decided.
 */
export const OwingAndDiscountWaits = shown(preparedReport({ balanceDuePaise: 62_500, waitingDiscountPaise: 12_500 }), {
  start: 'whatsapp',
});
/**
 * The undefined handler replaces the one from Panel, as for a user who can't take payments.
 */
export const OwingInPerson = shown(preparedReport({ balanceDuePaise: 35_000 }), {
  start: 'in-person',
  onTakePatientPayment: undefined,
});
/**
 * The answers are replaced as a whole, not merged, so prepareReport is the only call left, and it
 * fails.
 */
export const Refused: Scene = {
  ...shown(preparedReport()),
  answers: {
    prepareReport: () => {
      throw new Error('TEST_SPLIT');
    },
  },
};

/** The report panel in a side column, with buttons that change the invoice as other users would. */
function Column({ note, ...links }: SceneLinks) {
  // It starts as 'partly-ready', so that 'All released' makes a real change of stage.
  const [line, setLine] = useState<WorkInvoiceLine>({ ...LINE, stage: 'partly-ready' });
  const [phone, setPhone] = useState(LINE.patient.phone);
  // 'More to pay' adds 100 paise, one rupee, at each click. 'Reload the list' copies the line
  // without changing a value, which shows whether the panel reacts to a new object alone. An
  // emptied phone field is stored as null and shown as empty text.
  return (
    <SideColumnLayout
      side={
        <SideColumn label="Invoice status">
          <Panel {...links} note={note} line={line} phone={phone} layout="column" />
        </SideColumn>
      }
    >
      <Button onClick={() => setLine({ ...line, stage: 'ready' })}>All released</Button>
      <Button onClick={() => setLine({ ...line, balanceDuePaise: line.balanceDuePaise + 100 })}>More to pay</Button>
      <Button onClick={() => setLine({ ...line })}>Reload the list</Button>
      <TextField label="Stored phone" value={phone ?? ''} onChange={event => setPhone(event.target.value || null)} />
    </SideColumnLayout>
  );
}

/**
 * One test is released and one is pending. The prepared answer stays like this even after the
 * buttons change the line.
 */
export const InColumn: Scene = {
  whole: true,
  answers: answers(preparedReport({ tests: [HAEMOGLOBIN], pending: [CREATININE.name] })),
  shows: Column,
};
