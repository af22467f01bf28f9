/*
 * Keeps the setup and the right to change it in state around ReleaseCard, so that a reload and a
 * failed save can both be tried by hand.
 */
import type { ApprovalMode } from '@orvane/contracts';
import { Button } from '@orvane/ui-kit';
import { useState } from 'react';
import { ReleaseCard } from '../../../src/laboratory/approvals/release-card.tsx';
import { REPORT_SETUP } from '../../made-up-report.ts';
import type { Scene } from '../../scene.ts';

/** The setting for releasing results. A reload can bring a change made by another administrator. */
export const Release: Scene = {
  answers: { setApprovalMode: approvalMode => ({ ...REPORT_SETUP, approvalMode }) },
  shows: function Settings({ api, shell, note }) {
    // A save only writes a note and leaves this state alone. 'Read again' therefore hands down a
    // new object that still says 'automatic', even if another mode was just chosen.
    const [setup, setSetup] = useState({ ...REPORT_SETUP, approvalMode: 'automatic' as ApprovalMode });
    // A failure sets this to false, and nothing here sets it back.
    const [canChange, setCanChange] = useState(true);
    return (
      <div className="grid gap-3">
        <ReleaseCard
          setup={setup}
          api={api}
          canChange={canChange}
          onChanged={() => note('changed')}
          onDraft={shell.reportDraft}
          onFailure={() => setCanChange(false)}
        />
        <Button size="sm" onClick={() => setSetup({ ...setup })}>
          Read again
        </Button>
      </div>
    );
  },
};
