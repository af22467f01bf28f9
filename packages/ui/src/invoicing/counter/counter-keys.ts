// The keyboard shortcuts of the form for new invoices.
import { physicalKeyOf } from '@orvane/ui-kit';

/** A key event from React or from the window. */
type KeyPress = Pick<
  KeyboardEvent,
  'key' | 'code' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey' | 'repeat' | 'defaultPrevented' | 'preventDefault'
> & { target: EventTarget | null };

export const WHO_PAYS_KEY = 'F8';

type CounterStep = 'save' | 'print' | 'who-pays' | 'discount' | 'to-list';

function stepOf(event: KeyPress): CounterStep | null {
  const { key, ctrlKey, metaKey, altKey, shiftKey, target } = event;
  const ctrl = ctrlKey || metaKey;
  if (ctrl && key === 'Enter') return 'save';
  if (ctrl && !altKey && !shiftKey && physicalKeyOf(event) === 'KeyP') return 'print';
  if (ctrl || shiftKey) return null;
  // Alt+D is recognised by the key's position, because Alt produces other letters on some keyboards.
  if (altKey) return physicalKeyOf(event) === 'KeyD' ? 'discount' : null;
  if (key === WHO_PAYS_KEY) return 'who-pays';
  // While a select has the focus, Esc only closes its list of options.
  const hasChoices = target instanceof Element && target.matches('select');
  return key === 'Escape' && !hasChoices ? 'to-list' : null;
}

/** Runs the action of a shortcut. If the action isn't available at the moment, the event is left to other handlers. */
export function runCounterShortcut(event: KeyPress, steps: Partial<Record<CounterStep, () => void>>): void {
  const step = stepOf(event);
  const take = step && steps[step];
  if (!take || event.defaultPrevented) return;
  // Dialogs of the form handle their own keys. Only Ctrl+P is blocked there, because the browser would print the page.
  const inDialog = event.target instanceof Element && event.target.closest('dialog') !== null;
  if (inDialog && step !== 'print') return;
  event.preventDefault();
  if (!inDialog && !event.repeat) take();
}
