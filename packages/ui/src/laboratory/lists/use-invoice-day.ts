import type { WorkInvoicePage } from '@orvane/application';
import type { ShellLink } from '../../frame/shell-link.ts';
import { useAnswer } from '../../reading/use-answer.ts';
import { useReadProblem } from '../../reading/use-read-problem.ts';
import { type InvoiceReads, readDay } from './invoice-reads.ts';

type InvoiceDay = {
  api: InvoiceReads;
  shell: Pick<ShellLink, 'reportReadProblem'>;
  /** Null for the lab's today. */
  day: string | null;
  round: number;
};

type Reading = {
  /** As read last, until the next answer is in; null before the first one. */
  page: WorkInvoicePage | null;
  /** The round in which the page was asked for. */
  pageRound: number;
  /** Why the last reading failed. */
  refusal: unknown;
};

const NOTHING = { page: null, pageRound: 0 };

/** The main reading of a list of invoices. */
export function useInvoiceDay({ api, shell, day, round }: InvoiceDay): Reading {
  const reading = useAnswer(day ?? 'today', async () => ({ page: await readDay(api, day), pageRound: round }), round);
  useReadProblem(shell, reading);
  return { ...(reading.last ?? NOTHING), refusal: reading.refusal };
}
