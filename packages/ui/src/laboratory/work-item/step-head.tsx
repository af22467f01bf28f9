import { DetailCrumb } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import type { OpenInvoice } from './open-invoice.ts';
import { PaneHead, usePaneHeadHeight } from './pane-columns.tsx';

type StepHeadProps = {
  invoice: OpenInvoice;
  /** The name of the open step, such as "Enter results". */
  here: string;
  /** Goes back to the invoice. If there are unsaved changes, the user is warned before this function is called. */
  onUp?: () => void;
  /** True if the Esc key goes back to the invoice. False if the content below, such as result entry, handles Esc itself. */
  onEscape?: boolean;
  /** Shows whose invoice it is. */
  children: ReactNode;
};

/**
 * The top of the page for one step of the work on an invoice, such as entering results. It contains a link back to the invoice.
 */
export function StepHead({ invoice, here, onUp = invoice.work.up, onEscape = false, children }: StepHeadProps) {
  const { dayNumber, patient } = invoice.line;
  const goUp = () => invoice.work.leave.leaveFor(onUp);
  return (
    <PaneHead ref={usePaneHeadHeight()}>
      <DetailCrumb up={{ label: `${dayNumber} ${patient.name}`, onUp: goUp }} here={here} escape={onEscape} />
      {invoice.stopped}
      {children}
    </PaneHead>
  );
}
