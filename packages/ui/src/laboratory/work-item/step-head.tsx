import { DetailCrumb } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import type { OpenInvoice } from './open-invoice.ts';
import { PaneHead, usePaneHeadHeight } from './pane-columns.tsx';

type StepHeadProps = {
  invoice: OpenInvoice;
  /** The name of the open step. */
  here: string;
  /** Goes back to the invoice. Called after the user was warned about unsaved changes. */
  onUp?: () => void;
  /** Whether Esc goes back as well. False if the step handles Esc itself. */
  onEscape?: boolean;
  /** Shows whose invoice it is. */
  children: ReactNode;
};

/** The head of a step: the link back to its invoice, and the patient's name. */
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
