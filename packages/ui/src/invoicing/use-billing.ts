import { useEffect, useState } from 'react';
import type { Bridge, CounterLimits, HeldInvoicingSetup } from '../../../../src/shared/index.ts';

export type Billing = {
  /** Null on a computer that has not received it yet. */
  setup: HeldInvoicingSetup | null;
  limits: CounterLimits;
};

type Reads = Pick<Bridge, 'invoicingSetup' | 'counterLimits'>;

/** What was read last. A lock or logout loads the page anew, and this with it. */
const last = new WeakMap<Reads, Billing>();

/**
 * How the lab bills, and what the person at the counter may give away. It is read once, and null until then. Whoever asks
 * after another has the last answer at once, so that a new invoice takes the first key pressed in it.
 */
export function useBilling(api: Reads): Billing | { refusal: unknown } | null {
  const [read, setRead] = useState<Billing | { refusal: unknown } | null>(() => last.get(api) ?? null);
  useEffect(() => {
    let isOpen = true;
    Promise.all([api.invoicingSetup(), api.counterLimits()]).then(
      ([setup, limits]) => {
        last.set(api, { setup, limits });
        if (isOpen) setRead({ setup, limits });
      },
      (refusal: unknown) => {
        if (isOpen) setRead(held => held ?? { refusal });
      },
    );
    return () => {
      isOpen = false;
    };
  }, [api]);
  return read;
}
