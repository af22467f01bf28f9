/*
 * Shows the history of one record next to its section, with a button that opens and closes it. The
 * made-up `listAudit` gives the entries in two pages, so the scene also covers reading on from a
 * cursor.
 */
import { Section } from '@orvane/ui-kit';
import { useState } from 'react';
import { HistoryButton, RecordHistory, WithHistory } from '../../../src/records/record-history.tsx';
import { auditEntry, idOf } from '../../made-up-lab.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

function Column({ api }: SceneLinks) {
  const [open, setOpen] = useState(true);
  // Is false while closed, which unmounts `RecordHistory`. Opening it again therefore starts with
  // fresh state.
  const history = open && <RecordHistory api={api} about={idOf(50)} name="Haemoglobin" onClose={() => setOpen(false)} />;
  return (
    <div className="grid w-110 gap-4">
      <div className="justify-self-end">
        <HistoryButton open={open} onToggle={() => setOpen(!open)} />
      </div>
      <WithHistory history={history}>
        <Section title="Parameters">The third column’s own parts.</Section>
      </WithHistory>
    </div>
  );
}

export const ThirdColumn: Scene = {
  answers: {
    // A request without a cursor gets entries 1 and 2 and the cursor 'next'. A request with a
    // cursor gets entry 3 and a null cursor, which ends the list.
    listAudit: ({ cursor }) =>
      cursor
        ? {
            entries: [
              auditEntry(3, {
                action: 'catalog-test.created',
                actorName: null,
                before: null,
                after: { id: idOf(50), name: 'Haemoglobin', shortCode: 'HB', pricePaise: 60_000, fasting: false, method: '' },
              }),
            ],
            nextCursor: null,
          }
        : {
            entries: [
              auditEntry(1, { reason: 'The reagent costs more since October.' }),
              auditEntry(2, { action: 'catalog-test.active-changed', before: { active: false }, after: { active: true } }),
            ],
            nextCursor: 'next',
          },
  },
  shows: Column,
};
