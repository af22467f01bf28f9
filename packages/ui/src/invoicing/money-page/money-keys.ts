import { isOverPage, letterKey } from '../../keys/letter-key.ts';

/** The one key that goes to "Take payment". */
export const TAKE_PATIENT_PAYMENT_KEY = 'p';

/** As the invoice hears it, or as the whole window does. */
type KeyPress = Parameters<typeof letterKey>[0] & Pick<KeyboardEvent, 'defaultPrevented' | 'preventDefault'>;

type MoneySteps = { onPay?: (() => void) | undefined; onBack: () => void };

/** The keys of an invoice's money while the focus is in it. */
export function hearMoneyKeys(event: KeyPress, { onPay, onBack }: MoneySteps): void {
  if (event.defaultPrevented || isOverPage(event)) return;
  if (event.key === 'Escape') {
    event.preventDefault();
    onBack();
  } else if (onPay && letterKey(event) === TAKE_PATIENT_PAYMENT_KEY && !isInTick(event)) {
    // The dialog opens with its amount selected, and the letter would take its place.
    event.preventDefault();
    onPay();
  }
}

/** Whoever is about to choose the paper takes no payment. */
const isInTick = ({ target }: Pick<KeyPress, 'target'>) => target instanceof HTMLInputElement;
