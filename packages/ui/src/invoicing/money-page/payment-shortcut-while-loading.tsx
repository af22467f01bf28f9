import { ignorePressAndTypingUntilNoticeClosed, isClickOnNothing, useIgnorePressesWhile } from '@orvane/ui-kit';
import { useEffect, useRef } from 'react';
import { useKeysFromOpenRow } from '../../keys/use-keys-from-open-row.ts';
import { useScreenKeys } from '../../keys/use-screen-keys.ts';
import { handleMoneyKeys } from './money-keys.ts';

type EarlyPaymentProps = { isAsked: boolean; onAsk: () => void };

const nowhere = () => {};

/**
 * Handles the payment shortcut while the invoice is still loading. After the shortcut, keys are ignored until the payment dialog
 * opens. Otherwise the dialog would receive only part of a typed amount.
 */
export function PaymentShortcutWhileLoading({ isAsked, onAsk }: EarlyPaymentProps) {
  const place = useRef<HTMLSpanElement>(null);
  const hear = (event: KeyboardEvent) => handleMoneyKeys(event, { onPay: onAsk, onBack: nowhere });
  useScreenKeys(place, event => event.target === document.body && event.key !== 'Escape' && hear(event));
  useKeysFromOpenRow(place, hear);
  useIgnorePressesWhile(isAsked);
  useEffect(() => {
    // A click that hits no button was probably meant for "Take payment", which isn't shown yet.
    function hearClick(click: PointerEvent) {
      const part = place.current?.closest('aside, section');
      const isInPart = click.target instanceof Node && part?.contains(click.target);
      if (isInPart && click.button === 0 && isClickOnNothing(click)) ignorePressAndTypingUntilNoticeClosed(click);
    }
    window.addEventListener('pointerdown', hearClick);
    return () => window.removeEventListener('pointerdown', hearClick);
  }, []);
  return <span ref={place} aria-hidden="true" className="fixed size-0" />;
}
