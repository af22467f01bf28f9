import { Mailbox, type MailboxHandle } from '@orvane/ui-kit';
import { useRef, useState } from 'react';
import type { LeaveWorkItem } from '../../../src/laboratory/work-item/leave-work-item.ts';
import { WorkItem, type WorkItemProps } from '../../../src/laboratory/work-item/work-item.tsx';
import { at, lineTest } from '../../made-up-invoices.ts';
import { idOf, STAFF } from '../../made-up-lab.ts';
import { invoiceOf, type MadeUpTest, step, value } from '../../made-up-steps.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

const EVERYTHING = [
  'work-invoice-list.view',
  'lab-test-samples.manage',
  'lab-test-results.enter',
  'lab-test-results.approve',
  'lab-test-sources.change',
  'patient-payments.manage',
  'patient-invoice-reports.print',
];

const BENCH = { id: idOf(501), name: 'Biochemistry analyser', kind: 'in-house' } as const;
const OUTLAB = { id: idOf(502), name: 'Metro Reference Labs', kind: 'outlab' } as const;
const sources = [BENCH, OUTLAB].map(source => ({ ...source, vendorId: null, retired: false })) as never;

const collected = step('LabTestSampleCollected', '09:20');
const entered = step('LabTestResultsSaved', '10:05');

/** One test in each state that a row can tell. */
const TESTS: MadeUpTest[] = [
  { test: lineTest('CBC', 'waiting', { sampleType: 'EDTA whole blood', source: BENCH, sources }), name: 'Complete blood count' },
  {
    test: lineTest('HBA1C', 'collected', { sampleType: 'EDTA whole blood', source: BENCH, sources }),
    name: 'Glycated haemoglobin',
    records: [collected],
  },
  {
    test: lineTest('LFT', 'in-progress', {
      source: BENCH,
      sources,
      slo: { status: 'breached', minutesLeft: -95 },
      results: [value('BILT', '1.1'), value('ALT', '88', 'high')],
    }),
    name: 'Liver function test',
    parameters: ['BILT', 'ALT', 'AST', 'ALP'],
    records: [
      collected,
      step('LabTestSampleRejected', '09:50', { reason: 'Haemolysed: pink serum' }),
      step('LabTestSampleCollected', '10:00'),
      entered,
    ],
    whyLate: ['Sample taken again'],
  },
  {
    test: lineTest('TSH', 'submitted', { source: OUTLAB, results: [value('TSH', '5.2', 'high', 'mIU/L')] }),
    name: 'Thyroid stimulating hormone',
    records: [collected, entered, step('LabTestSubmitted', '10:30')],
  },
  {
    test: lineTest('ELEC', 'released', {
      source: BENCH,
      results: [
        value('NA', '140', 'normal', 'mmol/L'),
        value('K', '>10', 'no-check', 'mmol/L'),
        value('CL', '102', 'normal', 'mmol/L'),
      ],
    }),
    name: 'Electrolytes',
    records: [collected, entered, step('LabTestReleased', '11:00')],
  },
  { test: lineTest('CREAT', 'collected', { split: true, source: BENCH }), name: 'Creatinine', records: [collected] },
  {
    test: lineTest('URIC', 'not-done'),
    name: 'Uric acid',
    records: [step('LabTestMarkedNotDone', '09:45', { reason: 'Not wanted' })],
  },
];

type Given = Partial<Omit<WorkItemProps, 'api' | 'shell' | 'line'>>;

function Opened({ api, shell, note, line, ...rest }: SceneLinks & Given & Pick<WorkItemProps, 'line'>) {
  const list = useRef<MailboxHandle>(null);
  const leave = useRef<LeaveWorkItem>(null);
  const [wide, setWide] = useState(false);
  const other = { id: 'other', label: 'R1-008 Someone else', title: 'R1-008 Someone else', detail: 'HB' };
  return (
    <Mailbox
      ref={list}
      label="Invoices"
      items={[{ id: 'open', label: line.dayNumber, title: `${line.dayNumber} ${line.patient.name}`, detail: 'Open' }, other]}
      selected="open"
      wide={wide}
      onSelect={async id => note('left', await leave.current?.(() => note('gone to', id), id))}
    >
      <WorkItem
        api={api}
        shell={shell}
        line={line}
        timeZone="Asia/Kolkata"
        permissions={EVERYTHING}
        staffId={STAFF[2]?.id ?? ''}
        now={() => new Date(at('11:30'))}
        onChanged={() => note('changed')}
        onLeaveToList={() => {
          note('to the list');
          list.current?.focusList();
        }}
        onStepChange={step => {
          note('step', step);
          setWide(step === 'run');
        }}
        leaveRef={leave}
        {...rest}
      />
    </Mailbox>
  );
}

function sceneOf({ line, views }: ReturnType<typeof invoiceOf>, props: Given = {}): Scene {
  return {
    whole: true,
    answers: {
      test: id => views.find(({ labTestId }) => labTestId === id) ?? refuse('TEST_NOT_FOUND'),
      staff: STAFF.map(({ id, name }) => ({ id, name })),
      collect: [],
    },
    shows: links => <Opened {...links} line={line} {...props} />,
  };
}

function refuse(code: string): never {
  throw new Error(code);
}

const due = { readyAt: at('11:00'), balanceDuePaise: 80_000, priority: 'urgent' } as const;

export const EveryState = sceneOf(invoiceOf(7, TESTS, due));

const CODES = 'HB TC DC ESR PLT PCV RBS FBS PPBS UREA CREAT URIC CHOL TG HDL LDL BILT ALT AST ALP'.split(' ');

export const TwentyTests = sceneOf(
  invoiceOf(
    8,
    CODES.map((code, index) => ({
      test: lineTest(code, index % 3 === 0 ? 'waiting' : 'collected', {
        sampleType: ['EDTA whole blood', 'Fluoride plasma', 'Serum'][Math.floor(index / 7)] ?? '',
        source: BENCH,
      }),
      name: `Test of ${code.toLowerCase()}`,
      records: index % 3 === 0 ? [] : [collected],
    })),
    { ...due, balanceDuePaise: 0 },
  ),
);

export const OneTest = sceneOf(invoiceOf(9, [{ test: lineTest('TSH'), name: 'Thyroid stimulating hormone' }]));

export const ToCollect = sceneOf(invoiceOf(7, TESTS, due), { start: 'collect' });
