// Decides which invoices each view of the Reports screen lists. An invoice can be in several views.
import type { WorkInvoiceLine } from '@orvane/application';
import { isPartOfName, isPartOfPhone, spellAsTyped } from '@orvane/domain';
import { isInvoiceCancelled } from '../invoice-lists/board-status.ts';
import { findByDayNumber } from '../invoice-lists/typed-day-number.ts';

export const VIEWS = ['to-hand-over', 'owing', 'revised', 'handed-over'] as const;
export type HandoverView = (typeof VIEWS)[number];

export const VIEW_LABELS: Readonly<Record<HandoverView, string>> = {
  'to-hand-over': 'To hand over',
  owing: 'Owing',
  revised: 'Revised',
  'handed-over': 'Handed over',
};

export const EMPTY_VIEW_TEXTS: Readonly<Record<HandoverView, string>> = {
  'to-hand-over': 'Every ready report has been handed over.',
  owing: 'No ready report has money owed.',
  revised: 'No report was revised after it went out.',
  'handed-over': 'No report handed over yet.',
};

const HOLDS: Readonly<Record<HandoverView, (line: WorkInvoiceLine) => boolean>> = {
  'to-hand-over': ({ stage }) => stage !== 'handed-over',
  owing: ({ stage, balanceDuePaise }) => stage !== 'handed-over' && balanceDuePaise > 0,
  revised: ({ revisedSincePatientInvoiceHandover }) => revisedSincePatientInvoiceHandover,
  'handed-over': ({ stage, revisedSincePatientInvoiceHandover }) =>
    stage === 'handed-over' && !revisedSincePatientInvoiceHandover,
};

const hasReport = ({ tests }: WorkInvoiceLine) => tests.some(({ stage }) => stage === 'released');

export const inView = (line: WorkInvoiceLine, view: HandoverView): boolean =>
  !isInvoiceCancelled(line) && hasReport(line) && HOLDS[view](line);

/**
 * The Reports screen has several views, such as "To hand over". Returns the first view that lists the invoice. Undefined if no
 * view lists it, for example before the first test is released.
 */
export const findReportView = (line: WorkInvoiceLine): HandoverView | undefined => VIEWS.find(view => inView(line, view));

/** Whether the report, or its newer version, still waits to be handed over. */
export const isToHandOver = (line: WorkInvoiceLine): boolean => inView(line, 'to-hand-over') || inView(line, 'revised');

/**
 * Returns a function that says whether the search text is part of an invoice's number, or of its patient's name or phone number.
 * The short number may be typed without its zeros, such as "R1-7" for "R1-007".
 */
export function createSearchMatcher(search: string): (line: WorkInvoiceLine) => boolean {
  const spell = spellAsTyped(search);
  return line => {
    const { dayNumber, number, patient } = line;
    return (
      isPartOfName(search, [dayNumber, number, spell(patient.name), patient.phone]) ||
      isPartOfPhone(search, patient.phone) ||
      findByDayNumber(search, [line]).length > 0
    );
  };
}
