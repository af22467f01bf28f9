import type { PatientInvoiceDraft, PricedDraft } from '@orvane/application';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useNewest } from '../../reading/use-newest.ts';
import { problemOf } from '../../words/problems.ts';
import { COUNTER_PROBLEMS } from '../invoicing-problems.ts';
import { type BuiltDraft, NOBODY } from './counter-form.ts';
import type { CounterHost } from './counter-host.ts';

type Quoted = {
  quote: PricedDraft | null;
  problem: string | null;
  /** All that the price depends on in the draft that was priced. */
  priced: string | null;
  /** How many syncs had come when it was asked for. */
  syncs: number;
};

export type Quote = Pick<Quoted, 'quote' | 'problem'> & {
  /** What exactly this draft comes to now; null where the screen said something else until then, and shows it only now. */
  totalNow: (draft: PatientInvoiceDraft) => Promise<number | null>;
  /** The price on the screen may have been overtaken. */
  doubt: () => void;
};

const NOTHING: Quoted = { quote: null, problem: null, priced: null, syncs: 0 };

const pricedText = (draft: PatientInvoiceDraft) => JSON.stringify({ ...draft, patientId: NOBODY });

/** Has the draft priced after each change of what its price depends on. The last quote stands until the next one is in. */
export function useQuote({ api, shell }: Pick<CounterHost, 'api' | 'shell'>, built: BuiltDraft, hasLines: boolean): Quote {
  const [quoted, setQuoted] = useState(NOTHING);
  const begin = useNewest();
  const draft = built.problem === null && hasLines ? built.draft : null;
  const priced = draft && pricedText(draft);

  // Prices change here only by a sync.
  const syncs = useRef(0);
  const doubt = useCallback(() => {
    syncs.current++;
  }, []);
  useEffect(() => shell?.onSynced(doubt), [shell, doubt]);

  useEffect(() => {
    const isNewest = begin();
    if (!draft) return setQuoted({ ...NOTHING, problem: built.problem });
    const asked = { priced, syncs: syncs.current };
    api.quotePatientInvoice(draft).then(
      quote => isNewest() && setQuoted({ quote, problem: null, ...asked }),
      error => isNewest() && setQuoted({ ...NOTHING, problem: problemOf(error, COUNTER_PROBLEMS) }),
    );
  }, [api, begin, priced, built.problem]);

  async function totalNow(draft: PatientInvoiceDraft): Promise<number | null> {
    const asked = { priced: pricedText(draft), syncs: syncs.current };
    const shown = quoted.priced === asked.priced ? quoted.quote : null;
    if (shown && shell && quoted.syncs === asked.syncs) return shown.totals.totalPaise;
    const quote = await api.quotePatientInvoice(draft);
    const { totalPaise } = quote.totals;
    // The patient was told the one on the screen.
    if (!shown || shown.totals.totalPaise === totalPaise) return totalPaise;
    // An answer still on its way is older.
    begin();
    setQuoted({ quote, problem: null, ...asked });
    return null;
  }

  return { quote: quoted.quote, problem: quoted.problem, totalNow, doubt };
}
