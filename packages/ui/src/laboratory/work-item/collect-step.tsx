/*
 * Connects an open invoice to the panel that collects samples and keeps no state itself. The step
 * says where to start and which tests are chosen, while the invoice's `work` receives what
 * happened: collected, changed or refused.
 */
import { CollectionPanel } from '../samples/collection-panel.tsx';
import { InvoiceCard } from './invoice-card.tsx';
import { NewSampleNeededNotices } from './new-sample-needed-notices.tsx';
import type { OpenInvoice } from './open-invoice.ts';
import { StepHead } from './step-head.tsx';
import type { WorkItemStep } from './work-item-steps.ts';

/**
 * `Extract` narrows the step to the kind `collect`, so `start` and `chosenTestIds` can be read
 * without a check.
 */
type CollectStepProps = { invoice: OpenInvoice; step: Extract<WorkItemStep, { kind: 'collect' }>; focusAsk: number };

/** The page on which an invoice's samples are collected. It fills the whole pane. */
export function CollectStep({ invoice, step, focusAsk }: CollectStepProps) {
  // `now` is a function. The panel gets the function itself, the card only the time of this
  // render.
  const { api, line, timeZone, now, staffId, work } = invoice;
  return (
    <CollectionPanel
      api={api}
      line={line}
      timeZone={timeZone}
      staffId={staffId}
      now={now}
      mine={work.mine}
      onBar
      start={step.start}
      chosenTestIds={step.chosenTestIds}
      focusAsk={focusAsk}
      onCollected={work.collected}
      onChanged={work.uncollected}
      onRefused={work.readAgain}
      head={
        <StepHead invoice={invoice} here="Collect samples" onEscape>
          <InvoiceCard line={line} timeZone={timeZone} now={now()} />
        </StepHead>
      }
      notes={<NewSampleNeededNotices invoice={invoice} />}
    />
  );
}
