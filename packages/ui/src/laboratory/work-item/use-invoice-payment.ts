import type { Bridge, CounterLimits, HeldInvoicingSetup } from '@orvane/requests';
import { useEffect, useEffectEvent } from 'react';
import { useBilling } from '../../invoicing/use-billing.ts';
import { problemOf } from '../../words/desk-problems.ts';
import { PROBLEMS } from './test-action-problems.ts';

const NO_SETUP = 'This computer has no invoicing setup yet. Wait for it to sync, then try again.';

/** What the money page beside an invoice needs. */
export type Paying = { setup: HeldInvoicingSetup; settings: CounterLimits };

/** Reads it once, when the invoice opens for someone who is shown its money; null where it can't be had. */
export function usePatientInvoicePatientPayment(
  api: Pick<Bridge, 'invoicingSetup' | 'counterLimits'>,
  isWanted: boolean,
  onProblem: (words: string) => void,
): Paying | 'reading' | null {
  const billing = useBilling(api, { isWanted });
  const tellProblem = useEffectEvent(onProblem);
  useEffect(() => {
    if (!billing) return;
    if ('refusal' in billing) tellProblem(problemOf(billing.refusal, PROBLEMS));
    else if (!billing.setup) tellProblem(NO_SETUP);
  }, [billing]);
  if (!billing) return isWanted ? 'reading' : null;
  return 'setup' in billing && billing.setup ? { setup: billing.setup, settings: billing.limits } : null;
}
