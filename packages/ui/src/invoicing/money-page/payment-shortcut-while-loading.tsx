import { useIgnorePressesWhile } from '@orvane/ui-kit';
import { useRef } from 'react';
import { useKeysFromOpenRow } from '../../keys/use-keys-from-open-row.ts';
import { useScreenKeys } from '../../keys/use-screen-keys.ts';
import { handleMoneyKeys } from './money-keys.ts';

type EarlyPaymentProps = { isAsked: boolean; onAsk: () => void };

const nowhere = () => {};

/**
 * Handles the payment shortcut while the invoice's money is still loading. All further keys are blocked until the payment dialog
 * opens, because otherwise only part of a typed amount would arrive there.
 */
export function PaymentShortcutWhileLoading({ isAsked, onAsk }: EarlyPaymentProps) {
  const place = useRef<HTMLSpanElement>(null);
  const hear = (event: KeyboardEvent) => handleMoneyKeys(event, { onPay: onAsk, onBack: nowhere });
  useScreenKeys(place, event => event.target === document.body && event.key !== 'Escape' && hear(event));
  useKeysFromOpenRow(place, hear);
  useIgnorePressesWhile(isAsked);
  return <span ref={place} aria-hidden="true" className="fixed size-0" />;
}
