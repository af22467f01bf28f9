import type { PatientInvoiceDraft, PricedDraft } from '@orvane/application';
import { useEffect, useRef, useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { useNewest } from '../../reading/use-newest.ts';
import { problemOf } from '../../words/problems.ts';
import { COUNTER_PROBLEMS } from '../invoicing-problems.ts';
import { type BuiltDraft, NOBODY } from './counter-form.ts';

type Quoted = { quote: PricedDraft | null; problem: string | null };

const NOTHING: Quoted = { quote: null, problem: null };

/** Has the draft priced after each change of what its price depends on. The last quote stands until the next one is in. */
export function useQuote(api: Pick<Bridge, 'quotePatientInvoice'>, built: BuiltDraft, hasLines: boolean): Quoted {
  const [quoted, setQuoted] = useState(NOTHING);
  const begin = useNewest();
  const latest = useRef<PatientInvoiceDraft | null>(null);
  latest.current = built.problem === null ? built.draft : null;
  const priced = latest.current && JSON.stringify({ ...latest.current, patientId: NOBODY });

  // Runs again when `priced` changes: it holds all of the draft that a price depends on.
  useEffect(() => {
    const isNewest = begin();
    const draft = latest.current;
    if (built.problem !== null) return setQuoted({ quote: null, problem: built.problem });
    if (!hasLines || !draft) return setQuoted(NOTHING);
    api.quotePatientInvoice(draft).then(
      quote => isNewest() && setQuoted({ quote, problem: null }),
      error => isNewest() && setQuoted({ quote: null, problem: problemOf(error, COUNTER_PROBLEMS) }),
    );
  }, [api, begin, priced, built.problem, hasLines]);

  return quoted;
}
