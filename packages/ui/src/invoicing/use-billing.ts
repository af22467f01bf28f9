import type { Bridge, CounterLimits, HeldInvoicingSetup } from '@orvane/requests';
import { useAnswer } from '../reading/use-answer.ts';

export type Billing = {
  /** Null on a computer that has not received it yet. */
  setup: HeldInvoicingSetup | null;
  limits: CounterLimits;
};

type Reads = Pick<Bridge, 'invoicingSetup' | 'counterLimits'>;

/** What was read last. A lock or logout loads the page anew, and this with it. */
const last = new WeakMap<Reads, Billing>();

async function readBilling(api: Reads): Promise<Billing> {
  const [setup, limits] = await Promise.all([api.invoicingSetup(), api.counterLimits()]);
  const held = last.get(api);
  // The same answer stays the same record, so that nothing is drawn again for it.
  if (held && JSON.stringify(held) === JSON.stringify({ setup, limits })) return held;
  const read = { setup, limits };
  last.set(api, read);
  return read;
}

/**
 * How the lab bills, and what the person at the counter may give away. It is read once for each round, and null until then or
 * while it is not wanted. Whoever asks after another has the last answer at once, so that a new invoice takes the first key
 * pressed in it.
 */
export function useBilling(api: Reads, { isWanted = true, round = 0 } = {}): Billing | { refusal: unknown } | null {
  const { answer, refusal } = useAnswer(isWanted ? 'billing' : null, () => readBilling(api), round);
  if (!isWanted) return null;
  return answer ?? last.get(api) ?? (refusal === null ? null : { refusal });
}
