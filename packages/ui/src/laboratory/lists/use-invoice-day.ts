import type { WorkInvoicePage } from '@orvane/application';
import { useEffect, useState } from 'react';
import type { ShellLink } from '../../frame/shell-link.ts';
import { useNewest } from '../../reading/use-newest.ts';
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

/** The main reading of a list of invoices. */
export function useInvoiceDay({ api, shell, day, round }: InvoiceDay): Reading {
  const [reading, setReading] = useState<Reading>({ page: null, pageRound: 0, refusal: null });
  const begin = useNewest();
  useEffect(() => {
    const isNewest = begin();
    async function read() {
      try {
        const page = await readDay(api, day);
        if (!isNewest()) return;
        setReading({ page, pageRound: round, refusal: null });
        shell.reportReadProblem(false);
      } catch (refusal) {
        if (!isNewest()) return;
        setReading(before => ({ ...before, refusal }));
        shell.reportReadProblem(true);
      }
    }
    read();
  }, [api, shell, day, round, begin]);
  return reading;
}
