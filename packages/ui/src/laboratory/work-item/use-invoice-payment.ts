import { useEffect, useRef, useState } from 'react';
import type { Bridge, CounterLimits, HeldInvoicingSetup } from '../../../../../src/shared/index.ts';
import { problemOf } from '../../access/sign-in-problems.ts';
import { PROBLEMS } from './test-action-problems.ts';

const NO_SETUP = 'This computer has no invoicing setup yet. Wait for it to sync, then try again.';

/** What the money page beside an invoice needs. */
export type Paying = { setup: HeldInvoicingSetup; settings: CounterLimits };

/** Reads it once, when the invoice opens for someone who is shown its money; null until both parts are there. */
export function usePatientInvoicePatientPayment(
  api: Pick<Bridge, 'invoicingSetup' | 'counterLimits'>,
  isWanted: boolean,
  onProblem: (words: string) => void,
): Paying | null {
  const [paying, setPaying] = useState<Paying | null>(null);
  const latestOnProblem = useRef(onProblem);
  latestOnProblem.current = onProblem;

  useEffect(() => {
    if (!isWanted) return;
    let isOpen = true;
    Promise.all([api.invoicingSetup(), api.counterLimits()]).then(
      ([setup, settings]) => {
        if (!isOpen) return;
        if (setup) setPaying({ setup, settings });
        else latestOnProblem.current(NO_SETUP);
      },
      error => isOpen && latestOnProblem.current(problemOf(error, PROBLEMS)),
    );
    return () => {
      isOpen = false;
    };
  }, [api, isWanted]);
  return paying;
}
