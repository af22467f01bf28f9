/*
 * Lets the user revise one released test of an open invoice, with the invoice card above the
 * revision dialog. The test's id goes straight to the dialog, and closing goes back up. After a
 * revision, `work.finish` gets a message that is built from the time the revision occurred and the
 * current time.
 */
import { RevisionDialog } from '../entry/revision-dialog.tsx';
import { InvoiceCard } from './invoice-card.tsx';
import type { OpenInvoice } from './open-invoice.ts';
import { PaneColumns } from './pane-columns.tsx';
import { outdatedCopies } from './report-status.tsx';
import { StepHead } from './step-head.tsx';

/** The page on which a released test is revised. */
export function ReviseStep({ invoice, labTestId }: { invoice: OpenInvoice; labTestId: string }) {
  const { api, line, timeZone, now, work, shell } = invoice;
  // If the id isn't among the invoice's tests, the heading reads "Revise test" instead of failing.
  const code = line.tests.find(test => test.labTestId === labTestId)?.shortCode ?? 'test';
  return (
    <PaneColumns>
      <StepHead invoice={invoice} here={`Revise ${code}`}>
        <InvoiceCard line={line} timeZone={timeZone} now={now()} />
      </StepHead>
      <RevisionDialog
        api={api}
        labTestId={labTestId}
        timeZone={timeZone}
        onClose={work.up}
        onRevised={({ occurredAt }) =>
          work.finish(`Revised and released as a new version. ${outdatedCopies(occurredAt, now(), timeZone)}`)
        }
        leaveRef={work.leave.leaveOpenStep}
        onDraft={shell.reportDraft}
      />
    </PaneColumns>
  );
}
