// After a logout, some users type their username and password before the login page is visible. These keys are ignored, so that
// no part of the password appears in the username field.
import { ignorePressAndTypingUntilNoticeClosed, ignoreTypingUntilNoticeClosed, REACTS_MS, typesText } from '@orvane/ui-kit';
import { useEffect } from 'react';
import { WindowValue } from '../saving/window-value.ts';

/**
 * Whether the user has just logged out, and whether they typed between the logout and the reload of the page. The value survives
 * that reload.
 */
const LEFT_BY = new WindowValue<'logout' | 'logout, typing on' | null>('left-by', null);

const goesOn = (event: KeyboardEvent) => typesText(event) || event.key === 'Tab';

/**
 * Remembers whether the user types anything between the logout and the reload of the page. This may be the start of a username
 * and password, so the login page then ignores the rest.
 */
export function watchForTypingAfterLogout(): void {
  LEFT_BY.set('logout');
  window.addEventListener('keydown', event => goesOn(event) && LEFT_BY.set('logout, typing on'), true);
}

/**
 * After a logout, users may start typing before the login page is visible. This hook ignores that text. `stands` is true once the
 * page is shown.
 */
export function useIgnoreTypingAfterLogout(stands: boolean): void {
  useEffect(() => {
    if (!LEFT_BY.get()) return;
    const hear = (event: KeyboardEvent) => goesOn(event) && ignorePressAndTypingUntilNoticeClosed(event);
    window.addEventListener('keydown', hear, true);
    const stop = () => window.removeEventListener('keydown', hear, true);
    if (!stands) return stop;
    if (LEFT_BY.get() === 'logout, typing on') ignoreTypingUntilNoticeClosed();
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
