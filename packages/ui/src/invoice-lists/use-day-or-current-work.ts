import type { WorkInvoicePage } from '@orvane/application';
import type { ShellLink } from '../menu/shell-link.ts';
import { useAnswer } from '../reading/use-answer.ts';
import { useReportReadProblem } from '../reading/use-report-read-problem.ts';
import { type InvoiceReads, readDayOrCurrentWork } from './invoice-reads.ts';

type InvoiceDay = {
  api: InvoiceReads;
  shell: Pick<ShellLink, 'reportReadProblem'>;
  /** The day whose invoices are loaded. Null loads today's invoices and the unfinished ones of earlier days. */
  day: string | null;
  round: number;
};

type Reading = {
  /** The page of invoices that was loaded last. It stays until the next response arrives, and is null before the first one. */
  page: WorkInvoicePage | null;
  /** The value of `round` when `page` was requested. `round` counts the reloads. */
  pageRound: number;
  /** The error if the data couldn't be loaded. */
  refusal: unknown;
};

const NOTHING = { page: null, pageRound: 0 };

/**
 * Loads the invoices of `day` for a list. If `day` is null, loads today's invoices and the unfinished ones of earlier days. Loads
 * them again when the counter `round` changes.
 */
export function useDayOrCurrentWork({ api, shell, day, round }: InvoiceDay): Reading {
  const reading = useAnswer(
    day ?? 'today',
    async () => ({ page: await readDayOrCurrentWork(api, day), pageRound: round }),
    round,
  );
  useReportReadProblem(shell, reading);
  return { ...(reading.last ?? NOTHING), refusal: reading.refusal };
}
