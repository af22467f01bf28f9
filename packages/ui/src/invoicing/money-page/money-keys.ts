import type { KeyboardEvent } from 'react';

/** The one key that goes to "Take payment". */
export const TAKE_PATIENT_PAYMENT_KEY = 'p';

type MoneySteps = { onPay?: (() => void) | undefined; onBack: () => void };

/** The keys of an invoice's money while the focus is in it. Those of its dialogs arrive too, though they are drawn elsewhere. */
export function hearMoneyKeys(event: KeyboardEvent, { onPay, onBack }: MoneySteps): void {
  const { key, target } = event;
  // A held key acts once: what it opens or closes must not be met by its repeats.
  if (event.defaultPrevented || event.repeat || !(target instanceof Element)) return;
  if (target.closest('dialog, [role=dialog], [role=menu]')) return;
  if (key === 'Escape') {
    event.preventDefault();
    onBack();
    return;
  }
  if (!onPay || key.toLowerCase() !== TAKE_PATIENT_PAYMENT_KEY || event.ctrlKey || event.altKey || event.metaKey) return;
  if (target.matches('input, textarea, select')) return;
  // The dialog opens with its amount selected, and the letter would take its place.
  event.preventDefault();
  onPay();
}
