// The keys that a counter hears from everything inside it.
import { placeOf } from '@orvane/ui-kit';

/** As the counter hears it, or as the whole window does. */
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
  if (ctrl && !altKey && !shiftKey && placeOf(event) === 'KeyP') return 'print';
  if (ctrl || shiftKey) return null;
  // By its place on the keyboard, since Alt writes other letters on some.
  if (altKey) return placeOf(event) === 'KeyD' ? 'discount' : null;
  if (key === WHO_PAYS_KEY) return 'who-pays';
  // In a field with choices Esc closes these.
  const hasChoices = target instanceof Element && target.matches('select');
  return key === 'Escape' && !hasChoices ? 'to-list' : null;
}

/** Takes the step that the key stands for; one that can't be taken now is missing, and leaves its key to others. */
export function pressStep(event: KeyPress, steps: Partial<Record<CounterStep, () => void>>): void {
  const step = stepOf(event);
  const take = step && steps[step];
  if (!take || event.defaultPrevented) return;
  // A dialog of the counter stands elsewhere in the page, and has its keys to itself; but no key may print the page.
  const inDialog = event.target instanceof Element && event.target.closest('dialog') !== null;
  if (inDialog && step !== 'print') return;
  event.preventDefault();
  if (!inDialog && !event.repeat) take();
}
