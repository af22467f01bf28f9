/*
 * Puts CollectionPanel on a bar or in a dialog and plays the part of the application around it.
 * Panel keeps the invoice line and the set of own ids in state, because the fake server replies
 * carry no data that could update them. The callbacks of CollectionPanel and the sync event change
 * that state, and the new line goes back down as props. The four scenes differ in the line, the
 * staff list and the surroundings.
 */
import type { LineTest } from '@orvane/application';
import { Button, Dialog } from '@orvane/ui-kit';
import { useEffect, useState } from 'react';
import { addIds, NO_IDS } from '../../../src/laboratory/id-sets.ts';
import { CollectionPanel, type CollectionPanelProps } from '../../../src/laboratory/samples/collection-panel.tsx';
import { at, invoiceLine, lineTest, marked } from '../../made-up-invoices.ts';
import { idOf, STAFF } from '../../made-up-lab.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

const ME = idOf(3);

const edta = { sampleType: 'EDTA whole blood', container: 'Lavender top, 3 ml' };
/**
 * LINE also holds the lower-case spelling 'serum', on TSH, so one sample type occurs there in two
 * spellings.
 */
const serum = { sampleType: 'Serum' };

/**
 * An invoice with three samples to collect, one sample that was collected for three tests, and one test that can't be changed
 * yet.
 */
const LINE = invoiceLine(7, {
  tests: [
    lineTest('CBC', 'waiting', edta),
    lineTest('HBA1C', 'waiting', edta),
    lineTest('FBS', 'waiting', { sampleType: 'Fluoride plasma', preparation: 'Fasting 8 to 12 hours' }),
    lineTest('CULTURE', 'waiting', { sampleType: ' ' }),
    lineTest('UREA', 'waiting', { ...serum, split: true }),
    lineTest('LFT', 'collected', serum),
    lineTest('TSH', 'in-progress', { sampleType: 'serum' }),
    lineTest('CREAT', 'released', serum),
    lineTest('HB', 'released', edta),
  ],
});

/** This invoice was made at 09:07:45 in the lab's time zone. */
const ONE_SAMPLE = {
  ...invoiceLine(7, { tests: [lineTest('CBC', 'waiting', edta), lineTest('ESR', 'waiting', edta)] }),
  placedAt: at('09:07').replace(':00.000', ':45.000'),
};

const answers: Scene['answers'] = {
  staff: STAFF.map(({ id, name }) => ({ id, name })),
  collect: [],
  // The cast to never fits any reply type, so an empty object passes the type check.
  reject: () => ({}) as never,
  undoCollection: () => ({}) as never,
};

type Shown = SceneLinks & Pick<CollectionPanelProps, 'line' | 'onBar'>;

function Panel({ api, shell, note, line: first, onBar = false }: Shown) {
  // The line from the props is only the starting value. Later changes go through setLine.
  const [line, setLine] = useState(first);
  // After a sync, the tests in progress have a value that a colleague has entered.
  useEffect(() => {
    // In LINE this touches TSH alone. ONE_SAMPLE has only waiting tests, so a sync leaves their
    // data as it was.
    const entered = (test: LineTest) => (test.stage === 'in-progress' ? { ...test, results: [marked('normal')] } : test);
    // The updater works from the latest line, which matters because the effect runs again only for
    // another shell and would otherwise hold an old line. What onSynced returns becomes the
    // cleanup of the effect.
    return shell.onSynced(() => setLine(({ tests, ...rest }) => ({ ...rest, tests: tests.map(entered) })));
  }, [shell]);
  // Both entries name a test of LINE together with the stage it has there. ONE_SAMPLE has neither
  // test.
  const [mine, setMine] = useState(addIds(NO_IDS, '7 LFT collected', '7 TSH in-progress'));
  return (
    <CollectionPanel
      api={api}
      line={line}
      timeZone="Asia/Kolkata"
      staffId={ME}
      now={() => new Date(at('09:30'))}
      mine={mine}
      onBar={onBar}
      onCollected={ids => {
        note('collected', ids);
        setMine(before => addIds(before, ...ids));
      }}
      onChanged={id => {
        note('changed', id);
        // Puts the one matching test back to 'waiting' and keeps its other fields. An id that
        // matches no test changes nothing.
        setLine(({ tests, ...rest }) => ({
          ...rest,
          tests: tests.map(test => (test.labTestId === id ? { ...test, stage: 'waiting' } : test)),
        }));
      }}
      onRefused={() => note('refused')}
    />
  );
}

export const Pane: Scene = { answers, whole: true, shows: links => <Panel {...links} line={LINE} onBar /> };

export const OneSample: Scene = { answers, whole: true, shows: links => <Panel {...links} line={ONE_SAMPLE} onBar /> };

/**
 * Only the staff list is emptied. The line and the other answers are those of OneSample, so the
 * two can be compared directly.
 */
export const NoStaffList: Scene = {
  answers: { ...answers, staff: [] },
  whole: true,
  shows: links => <Panel {...links} line={ONE_SAMPLE} onBar />,
};

export const InDialog: Scene = {
  answers,
  // This function holds state of its own, so it has to run as part of a React render.
  shows(links) {
    const [open, setOpen] = useState(true);
    return (
      <div>
        <Button onClick={() => setOpen(true)}>Mark collected</Button>
        <Dialog open={open} title="Collect samples" width="lg" onClose={() => setOpen(false)}>
          <Panel {...links} line={LINE} />
        </Dialog>
      </div>
    );
  },
};
