import type { PatientInvoiceDraft, PricedDraft } from '@orvane/application';
import { useEffect, useState } from 'react';
import { useNewestRequest } from '../../reading/use-newest-request.ts';
import { problemOf } from '../../words/desk-problems.ts';
import { COUNTER_PROBLEMS } from '../invoicing-problems.ts';
import { type BuiltDraft, NOBODY } from './counter-form.ts';
import type { CounterHost } from './counter-host.ts';

type Quoted = {
  quote: PricedDraft | null;
  problem: string | null;
  /** The invoice draft for which this price was calculated, as text and without the patient. */
  priced: string | null;
};

export type Quote = Pick<Quoted, 'quote' | 'problem'> & {
  /** Returns the shown total if it was calculated for this version of the draft, otherwise null. */
  shownTotal: (draft: PatientInvoiceDraft) => number | null;
  /** Requests the current price, shows it and returns the total. */
  totalNow: (draft: PatientInvoiceDraft) => Promise<number>;
};

const NOTHING: Quoted = { quote: null, problem: null, priced: null };

const pricedText = (draft: PatientInvoiceDraft) => JSON.stringify({ ...draft, patientId: NOBODY });

/** Requests the price after each change that affects it. The last price stays visible until the new one arrives. */
export function useQuote({ api }: Pick<CounterHost, 'api'>, built: BuiltDraft, hasLines: boolean): Quote {
  const [quoted, setQuoted] = useState(NOTHING);
  const begin = useNewestRequest();
  const draft = built.problem === null && hasLines ? built.draft : null;
  const priced = draft && pricedText(draft);

  // `priced` is the draft as text. The effect depends on it, because `draft` is a new object on every render.
  // biome-ignore lint/correctness/useExhaustiveDependencies: See above.
  useEffect(() => {
    const isNewest = begin();
    if (!draft) return setQuoted({ ...NOTHING, problem: built.problem });
    api.quotePatientInvoice(draft).then(
      quote => isNewest() && setQuoted({ quote, problem: null, priced }),
      error => isNewest() && setQuoted({ ...NOTHING, problem: problemOf(error, COUNTER_PROBLEMS) }),
    );
  }, [api, begin, priced, built.problem]);

  const shownTotal = (draft: PatientInvoiceDraft): number | null =>
    quoted.priced === pricedText(draft) ? (quoted.quote?.totals.totalPaise ?? null) : null;

  async function totalNow(draft: PatientInvoiceDraft): Promise<number> {
    const quote = await api.quotePatientInvoice(draft);
    // Responses to earlier requests are outdated now, so they will be ignored.
    begin();
    setQuoted({ quote, problem: null, priced: pricedText(draft) });
    return quote.totals.totalPaise;
  }

  return { quote: quoted.quote, problem: quoted.problem, shownTotal, totalNow };
}
