import type { Bridge, CounterLimits, HeldInvoicingSetup } from '@orvane/requests';
import { useEffect, useEffectEvent } from 'react';
import { useBilling } from '../../invoicing/use-billing.ts';
import { problemOf } from '../../words/desk-problems.ts';
import { PROBLEMS } from './test-action-problems.ts';

const NO_SETUP = 'This computer has no invoicing setup yet. Wait for it to sync, then try again.';

/** The settings that are needed to show and take payments for an invoice. */
export type Paying = { setup: HeldInvoicingSetup; settings: CounterLimits };

/**
 * Loads the settings that are needed to take payments, once `isWanted` is true. Returns null if `isWanted` is false or the
 * settings can't be loaded.
 */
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
