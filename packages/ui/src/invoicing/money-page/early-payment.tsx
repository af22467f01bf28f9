import { useHeldPresses } from '@orvane/ui-kit';
import { useRef } from 'react';
import { useOpenRowKeys } from '../../keys/use-open-row-keys.ts';
import { useScreenKeys } from '../../keys/use-screen-keys.ts';
import { hearMoneyKeys } from './money-keys.ts';

type EarlyPaymentProps = { isAsked: boolean; onAsk: () => void };

const nowhere = () => {};

/**
 * Stands in an invoice whose money is still being read, and hears whether its payment is asked for. Until that opens nothing else is
 * taken: half an amount would stand in it.
 */
export function EarlyPayment({ isAsked, onAsk }: EarlyPaymentProps) {
  const place = useRef<HTMLSpanElement>(null);
  const hear = (event: KeyboardEvent) => hearMoneyKeys(event, { onPay: onAsk, onBack: nowhere });
  useScreenKeys(place, event => event.target === document.body && event.key !== 'Escape' && hear(event));
  useOpenRowKeys(place, hear);
  useHeldPresses(isAsked);
  return <span ref={place} aria-hidden="true" className="fixed size-0" />;
}
