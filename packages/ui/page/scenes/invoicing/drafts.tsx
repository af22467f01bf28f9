/*
 * Runs the hook that holds unsaved invoices without the real form around it. Plain buttons call
 * the hook's functions, and the list shows the labels that result.
 */
import { Button, CheckboxField } from '@orvane/ui-kit';
import { useState } from 'react';
import { draftLabels, EMPTY } from '../../../src/invoicing/counter/drafts.ts';
import { useDrafts } from '../../../src/invoicing/counter/use-drafts.tsx';
import type { Scene } from '../../scene.ts';

/** Lists all unsaved invoices, with buttons for what users can do with them. */
export const Drafts: Scene = {
  shows({ shell }) {
    const [enabled, enable] = useState(true);
    // The hook returns its dialogs as elements, so they must be rendered for its questions to
    // appear. The checkbox feeds `enabled` back into the hook.
    const { drafts, dialogs, add, close, drop, summarize } = useDrafts({ enabled, shell, onReportDraft: shell.reportDraft });
    // Labels match the drafts by position, so both must come from the same render and keep the
    // same order.
    const labels = draftLabels(drafts);
    return (
      <>
        {dialogs}
        <CheckboxField label="Makes invoices" checked={enabled} onChange={enable} />
        <Button onClick={() => add()}>New invoice</Button>
        <ul>
          {drafts.map(({ id }, index) => (
            <li key={id} className="flex gap-2">
              <span>{labels[index]}</span>
              <Button size="xs" onClick={() => summarize(id, { ...EMPTY, testCount: 1, hasDraft: true })}>
                Add a test
              </Button>
              <Button size="xs" onClick={() => close(id)}>
                Close
              </Button>
              <Button size="xs" onClick={() => drop(id)}>
                Save
              </Button>
            </li>
          ))}
        </ul>
      </>
    );
  },
};
