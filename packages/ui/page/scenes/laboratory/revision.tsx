/*
 * Opens RevisionDialog in a detail pane beside a list, for tests that differ in what has been
 * released. A scene is built from one test view, which answers the dialog's request for the test
 * and lends its id to the record returned for a revision. The pane's button and the dialog share a
 * ref, through which leaving goes by way of the dialog.
 */
import type { LabTestView } from '@orvane/application';
import type { ReleasedVersion } from '@orvane/domain';
import { Button, DetailPane, Mailbox } from '@orvane/ui-kit';
import { useRef } from 'react';
import { RevisionDialog } from '../../../src/laboratory/entry/revision-dialog.tsx';
import type { Leave } from '../../../src/saving/use-leave-warning.ts';
import { BLOOD_COUNT, copiedTest, labTestView, parameter, record, result, URINE } from '../../made-up-bench.ts';
import { at } from '../../made-up-invoices.ts';
import { idOf } from '../../made-up-lab.ts';
import type { Scene } from '../../scene.ts';

const FIRST = [
  result('HB', '11.4'),
  result('RBC', '4.4'),
  result('PCV', '39'),
  result('MCV', '88.6'),
  result('MCH', '25.9'),
  result('RDW', ''),
];
/**
 * MCH follows from haemoglobin and the red cell count, so both change together: 11.4 × 10 / 4.4 is
 * 25.9 and 13.4 × 10 / 4.4 is 30.5. MCV depends on PCV and RBC and stays at 88.6.
 */
const SECOND = FIRST.map(one => (one.code === 'HB' ? result('HB', '13.4') : one.code === 'MCH' ? result('MCH', '30.5') : one));

/**
 * The defaults describe a first, approved release. `change` is spread last, so a revised version
 * has to bring its own mode, results and reason.
 */
const version = (number: number, change: Partial<ReleasedVersion>): ReleasedVersion => ({
  version: number,
  results: FIRST,
  remark: '',
  patientInvoiceReportSignatories: [],
  releasedAt: at('11:30'),
  releasedBy: idOf(1),
  mode: 'approved',
  reason: null,
  ...change,
});

/**
 * The results and remark of the state repeat those of version 2, the newest one. Version 1 was
 * released by a member of staff who has no entry in `staffNames`, version 2 by one who has.
 */
const RELEASED = labTestView(1, BLOOD_COUNT, {
  state: {
    stage: 'released',
    results: SECOND,
    remark: 'Seen with the smear.',
    version: 2,
    versions: [
      version(1, { releasedBy: idOf(9) }),
      version(2, {
        mode: 'revised',
        results: SECOND,
        remark: 'Seen with the smear.',
        releasedAt: at('14:05'),
        reason:
          'The haemoglobin was read from the line of the patient above; the printout of the analyser is kept with the request.',
      }),
    ],
  },
  previous: { HB: { value: '12.9', placedAt: at('10:00', '2026-10-12') } },
  staffNames: { [idOf(1)]: 'Meera Nair' },
});

const scene = (view: LabTestView): Scene => ({
  whole: true,
  answers: { test: view, revise: record(view.labTestId, 'revised') },
  shows({ api, shell, note }) {
    // This is a hook, so `shows` must run as part of a React render. The button passes a callback
    // to the function in the ref, and "went elsewhere" is noted once that callback runs. While the
    // ref is null, a click does nothing.
    const leave = useRef<Leave>(null);
    return (
      <Mailbox label="Invoices" items={[{ id: '1', label: 'R1-001', title: 'Asha Pillai' }]} selected="1" onSelect={() => {}}>
        <DetailPane
          title="Asha Pillai"
          actions={<Button onClick={() => leave.current?.(() => note('went elsewhere'))}>Elsewhere</Button>}
        >
          <RevisionDialog
            api={api}
            labTestId={view.labTestId}
            timeZone="Asia/Kolkata"
            onClose={() => note('closed')}
            onRevised={() => note('revised')}
            leaveRef={leave}
            onDraft={shell.reportDraft}
          />
        </DetailPane>
      </Mailbox>
    );
  },
});

export const Released = scene(RELEASED);

/** A computer that isn't updated yet has released a text without its end. */
export const WithoutEnd = scene(
  labTestView(1, URINE, { state: { stage: 'released', results: [result('MICRO', 'No casts… [end missing]')], version: 1 } }),
);

const BIOPSY = copiedTest('HPE', 'Biopsy', [parameter('MICRO', 'Microscopy', { resultType: 'text' })]);
/**
 * 27 characters repeated 18 times make 486, without a line break. The current result, the released
 * version and the previous value all use this text.
 */
const MICROSCOPY = 'No atypia in this section. '.repeat(18);
export const LongText = scene(
  labTestView(1, BIOPSY, {
    state: {
      stage: 'released',
      results: [result('MICRO', MICROSCOPY)],
      versions: [version(1, { results: [result('MICRO', MICROSCOPY)] })],
      version: 1,
    },
    previous: { MICRO: { value: MICROSCOPY, placedAt: at('10:00', '2026-10-12') } },
  }),
);

export const NotReleased = scene(labTestView(1, BLOOD_COUNT, { state: { stage: 'submitted' } }));
