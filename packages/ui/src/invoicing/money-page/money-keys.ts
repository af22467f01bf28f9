import { isInDialogOrMenu, singleLetterShortcutOf } from '../../keys/single-letter-shortcut-of.ts';

export const TAKE_PATIENT_PAYMENT_KEY = 'p';

/** A key event from React or from the window. */
type KeyPress = Parameters<typeof singleLetterShortcutOf>[0] & Pick<KeyboardEvent, 'defaultPrevented' | 'preventDefault'>;

type MoneySteps = { onPay?: (() => void) | undefined; onBack: () => void };

/** Handles the keyboard shortcuts of an open invoice: P takes a payment, and Esc goes back. */
export function handleMoneyKeys(event: KeyPress, { onPay, onBack }: MoneySteps): void {
  if (event.defaultPrevented || isInDialogOrMenu(event)) return;
  if (event.key === 'Escape') {
    event.preventDefault();
    onBack();
  } else if (onPay && singleLetterShortcutOf(event) === TAKE_PATIENT_PAYMENT_KEY && !isInTick(event)) {
    // The payment dialog opens with its amount selected. Without `preventDefault`, the letter P would replace the amount.
    event.preventDefault();
    onPay();
  }
}

/**
 * While the checkbox "Without letterhead" has the focus, P doesn't open the payment dialog. The user is about to print, and may
 * press P for "print".
 */
const isInTick = ({ target }: Pick<KeyPress, 'target'>) => target instanceof HTMLInputElement;
