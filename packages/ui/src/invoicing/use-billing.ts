import { useEffect, useState } from 'react';
import type { Bridge, CounterLimits, HeldInvoicingSetup } from '../../../../src/shared/index.ts';

export type Billing = {
  /** Null on a computer that has not received it yet. */
  setup: HeldInvoicingSetup | null;
  limits: CounterLimits;
};

/** How the lab bills, and what the person at the counter may give away. It is read once, and null until then. */
export function useBilling(api: Pick<Bridge, 'invoicingSetup' | 'counterLimits'>): Billing | { refusal: unknown } | null {
  const [read, setRead] = useState<Billing | { refusal: unknown } | null>(null);
  useEffect(() => {
    let isOpen = true;
    Promise.all([api.invoicingSetup(), api.counterLimits()])
      .then(
        ([setup, limits]) => ({ setup, limits }),
        (refusal: unknown) => ({ refusal }),
      )
      .then(read => isOpen && setRead(read));
    return () => {
      isOpen = false;
    };
  }, [api]);
  return read;
}
