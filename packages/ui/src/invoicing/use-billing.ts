import type { Bridge, CounterLimits, HeldInvoicingSetup } from '@orvane/requests';
import { useAnswer } from '../reading/use-answer.ts';

export type Billing = {
  /** The invoicing setup, or null if this computer hasn't received it from the server yet. */
  setup: HeldInvoicingSetup | null;
  limits: CounterLimits;
};

type Reads = Pick<Bridge, 'invoicingSetup' | 'counterLimits'>;

/**
 * The invoicing setup and limits that were loaded last. They are kept until the page reloads, which also happens when the user
 * locks the application or logs out.
 */
const last = new WeakMap<Reads, Billing>();

async function readBilling(api: Reads): Promise<Billing> {
  const [setup, limits] = await Promise.all([api.invoicingSetup(), api.counterLimits()]);
  const held = last.get(api);
  // If nothing has changed, the same object is returned, so that nothing renders again.
  if (held && JSON.stringify(held) === JSON.stringify({ setup, limits })) return held;
  const read = { setup, limits };
  last.set(api, read);
  return read;
}

/**
 * Loads the invoicing setup, and the logged-in user's limits for discounts and refunds. Returns null until they are loaded, or if
 * `isWanted` is false. Later callers get the last response at once, so that a new invoice can be typed in immediately.
 */
export function useBilling(api: Reads, { isWanted = true, round = 0 } = {}): Billing | { refusal: unknown } | null {
  const { answer, refusal } = useAnswer(isWanted ? 'billing' : null, () => readBilling(api), round);
  if (!isWanted) return null;
  return answer ?? last.get(api) ?? (refusal === null ? null : { refusal });
}
