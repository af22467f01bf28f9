// Whoever logs out hands the keyboard to the next person, who may type while the page is still loaded anew. What is lost of that
// would put a password into the field of the name, for all to read.
import { dropUnseen, holdTyping, REACTS_MS, typesText } from '@orvane/ui-kit';
import { useEffect } from 'react';
import { Kept } from './kept.ts';

/** For the page that comes next. */
const LEFT_BY = new Kept<'logout' | 'logout, typing on' | null>('left-by', null);

const goesOn = (event: KeyboardEvent) => typesText(event) || event.key === 'Tab';

/** From now on nothing that is typed on this page has a place to go to. */
export function noteTypedOn(): void {
  LEFT_BY.set('logout');
  window.addEventListener('keydown', event => goesOn(event) && LEFT_BY.set('logout, typing on'), true);
}

/** Drops what was begun before the page that follows `stands` and could be seen, up to its end. */
export function useTypedOnDropped(stands: boolean): void {
  useEffect(() => {
    if (!LEFT_BY.get()) return;
    const hear = (event: KeyboardEvent) => goesOn(event) && dropUnseen(event);
    window.addEventListener('keydown', hear, true);
    const stop = () => window.removeEventListener('keydown', hear, true);
    if (!stands) return stop;
    if (LEFT_BY.get() === 'logout, typing on') holdTyping();
    const timer = setTimeout(() => {
      LEFT_BY.set(null);
      stop();
    }, REACTS_MS);
    return () => {
      clearTimeout(timer);
      stop();
    };
  }, [stands]);
}
