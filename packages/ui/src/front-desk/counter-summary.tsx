/*
 * Shows what a lab or a single computer took in on one day. The day is turned into a period in the
 * lab's time zone, the statement for that period is requested, and its sums are reduced to five
 * figures. Amounts stay in paise until they are formatted for display. A refused request is turned
 * into a short message, or into nothing at all if the user may not see the figures.
 */
import type { CollectionStatement } from '@orvane/contracts';
import { calendarDate, rangeInstants } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { shortDay } from '@orvane/templates/table';
import { classes } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { dayName } from '../finance/day-name.ts';
import type { ShellLink } from '../menu/shell-link.ts';
import { useAnswer } from '../reading/use-answer.ts';
import { useReloadCounter } from '../reading/use-reload-counter.ts';
import { formatRupees } from '../words/money-text.ts';
import { codeOf } from '../words/refusal.ts';

/**
 * Calculates a day's figures from its collection statement. Payments of cancelled invoices are added, because their refunds are
 * subtracted too.
 */
function dayFigures({ summary }: Pick<CollectionStatement, 'summary'>) {
  // For example, ₹1,000 in cash at invoicing, ₹200 on an invoice cancelled later, ₹300 of later
  // payments and ₹200 of refunds give ₹1,300. Nothing stops a figure from going below zero if the
  // refunds are larger than the payments.
  const { pendingCollected: later, patientRefunds: refunds, cancelledPaid: cancelled } = summary;
  return {
    salesPaise: summary.netPaise,
    cashPaise: summary.cashAtInvoicingPaise + cancelled.cashPaise + later.cashPaise - refunds.cashPaise,
    digitalPaise: summary.onlineAtInvoicingPaise + cancelled.digitalPaise + later.digitalPaise - refunds.digitalPaise,
    pendingPaise: summary.stillUnpaidPaise,
    patientInvoices: summary.patientInvoiceCount,
  };
}

/**
 * The day and `isToday` are fixed when the figures are read, so the label fits the figures even if
 * midnight passes before the next read.
 */
type Read = { figures: ReturnType<typeof dayFigures>; day: string; isToday: boolean };

/** Returns the message for a failed request. Null if the user may not see the numbers. */
const figuresProblem = (code: string): string | null => {
  if (code === 'FORBIDDEN') return null;
  return code === 'DAYS_NOT_HELD' ? 'This computer doesn’t have this day’s figures' : 'Figures could not be read';
};

type CounterSummaryProps = {
  api: Pick<Bridge, 'counterLimits' | 'statementHere' | 'statementLab'>;
  shell: Pick<ShellLink, 'onSynced'>;
  /** The day by the lab's time zone, as `YYYY-MM-DD`. The default is today. */
  day?: string;
  /** Whether to include the invoices and payments of the lab's other computers, as far as this computer has received them. */
  labWide?: boolean;
};

/** A day's sales, payments and number of invoices in one line. */
export function CounterSummary({ api, shell, day, labWide = false }: CounterSummaryProps) {
  // The time zone must be known first, because both today's date and the limits of the period
  // depend on it. In India, 8 November runs from 18:30 UTC on the 7th to 18:29:59.999 UTC on the
  // 8th.
  async function read(): Promise<Read> {
    const { timeZone } = await api.counterLimits();
    const today = calendarDate(new Date(), timeZone);
    const shown = day ?? today;
    const { from, to } = rangeInstants({ from: shown, to: shown }, timeZone);
    const statement = await (labWide ? api.statementLab(from, to) : api.statementHere(from, to));
    return { figures: dayFigures(statement), day: shown, isToday: shown === today };
  }
  const { round } = useReloadCounter(shell);
  // The key consists of the two props that change what is requested.
  const { last, refusal } = useAnswer(`${day} ${labWide}`, read, round);
  // A refusal takes precedence over figures that were loaded before. Until the first response,
  // nothing is shown.
  if (refusal === null) return last && <Figures {...last} labWide={labWide} />;
  const problem = figuresProblem(codeOf(refusal));
  return problem && <p className="text-small text-muted">{problem}</p>;
}

/**
 * The name of the region tells users of screen readers whether the figures cover the lab or only
 * this computer.
 */
function nameOf({ day, isToday }: Read, labWide: boolean): string {
  if (labWide) return isToday ? 'Today’s figures' : `Figures for ${shortDay(day)}`;
  return isToday ? 'This computer today' : `This computer, ${shortDay(day)}`;
}

function Figures({ labWide, ...read }: Read & { labWide: boolean }) {
  const { figures, day, isToday } = read;
  const { salesPaise, cashPaise, digitalPaise, pendingPaise, patientInvoices } = figures;
  return (
    <section
      aria-label={nameOf(read, labWide)}
      className="flex min-h-8 shrink-0 items-center gap-3 rounded-field border px-2.5 text-small whitespace-nowrap tabular-nums"
    >
      <Figure label={isToday ? 'Today' : dayName(day)}>{formatRupees(salesPaise)}</Figure>
      <Figure label="Cash">{formatRupees(cashPaise)}</Figure>
      <Figure label="UPI and card">{formatRupees(digitalPaise)}</Figure>
      <Figure label="Pending" className="max-[90rem]:hidden" isLate={pendingPaise > 0}>
        {formatRupees(pendingPaise)}
      </Figure>
      <span title={`Invoices: ${patientInvoices}`} className="text-muted max-xl:hidden">
        <strong className="text-ink">{patientInvoices}</strong> {patientInvoices === 1 ? 'invoice' : 'invoices'}
      </span>
    </section>
  );
}

/**
 * `children` must be text, because it is also written into the tooltip.
 */
type FigureProps = { label: string; className?: string; isLate?: boolean; children: string };

function Figure({ label, className, isLate = false, children }: FigureProps): ReactNode {
  return (
    <span title={`${label}: ${children}`} className={classes('text-muted', className)}>
      {label} <strong className={isLate ? 'text-late' : 'text-ink'}>{children}</strong>
    </span>
  );
}
