import type { PatientInvoiceDraft, PricedDraft } from '@orvane/application';
import { useEffect, useRef, useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { useNewest } from '../../reading/use-newest.ts';
import { problemOf } from '../../words/problems.ts';
import { COUNTER_PROBLEMS } from '../invoicing-problems.ts';
import { type BuiltDraft, NOBODY } from './counter-form.ts';

type Quoted = {
  quote: PricedDraft | null;
  problem: string | null;
  /** All that the price depends on in the draft that was priced. */
  priced: string | null;
};

export type Quote = Pick<Quoted, 'quote' | 'problem'> & {
  /** What the screen says that exactly this draft comes to; null until it does. */
  shownTotal: (draft: PatientInvoiceDraft) => number | null;
  /** Shows a price that was asked for elsewhere. */
  show: (draft: PatientInvoiceDraft, quote: PricedDraft) => void;
};

const NOTHING: Quoted = { quote: null, problem: null, priced: null };

const pricedText = (draft: PatientInvoiceDraft) => JSON.stringify({ ...draft, patientId: NOBODY });

/** Has the draft priced after each change of what its price depends on. The last quote stands until the next one is in. */
export function useQuote(api: Pick<Bridge, 'quotePatientInvoice'>, built: BuiltDraft, hasLines: boolean): Quote {
  const [quoted, setQuoted] = useState(NOTHING);
  const begin = useNewest();
  const latest = useRef<PatientInvoiceDraft | null>(null);
  latest.current = built.problem === null ? built.draft : null;
  const priced = latest.current && pricedText(latest.current);

  useEffect(() => {
    const isNewest = begin();
    const draft = latest.current;
    if (built.problem !== null) return setQuoted({ ...NOTHING, problem: built.problem });
    if (!hasLines || !draft) return setQuoted(NOTHING);
    api.quotePatientInvoice(draft).then(
      quote => isNewest() && setQuoted({ quote, problem: null, priced }),
      error => isNewest() && setQuoted({ ...NOTHING, problem: problemOf(error, COUNTER_PROBLEMS) }),
    );
  }, [api, begin, priced, built.problem, hasLines]);

  const { quote, problem } = quoted;
  return {
    quote,
    problem,
    shownTotal: draft => (quote && quoted.priced === pricedText(draft) ? quote.totals.totalPaise : null),
    show(draft, quote) {
      // An answer still on its way is older.
      begin();
      setQuoted({ quote, problem: null, priced: pricedText(draft) });
    },
  };
}
