import { DetailCrumb } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import type { OpenInvoice } from './open-invoice.ts';
import { PaneHead, useHeadRoom } from './pane-columns.tsx';

type StepHeadProps = {
  invoice: OpenInvoice;
  /** The step. */
  here: string;
  /** Goes up, once the step has let it. */
  onUp?: () => void;
  /** Esc goes up too, where the step doesn't hear it itself. */
  onEscape?: boolean;
  /** Whose invoice it is. */
  children: ReactNode;
};

/** Over a step: the way back to its invoice, and whose it is. */
export function StepHead({ invoice, here, onUp = invoice.work.up, onEscape = false, children }: StepHeadProps) {
  const { dayNumber, patient } = invoice.line;
  const goUp = () => invoice.work.leave.leaveFor(onUp);
  return (
    <PaneHead ref={useHeadRoom()}>
      <DetailCrumb up={{ label: `${dayNumber} ${patient.name}`, onUp: goUp }} here={here} escape={onEscape} />
      {invoice.stopped}
      {children}
    </PaneHead>
  );
}
