// Ignores keys after a logout until the login page is visible. Otherwise part of a password could appear in the username field.
import { ignorePressAndTyping, REACTS_MS, startIgnoringTyping, typesText } from '@orvane/ui-kit';
import { useEffect } from 'react';
import { WindowValue } from './window-value.ts';

/**
 * Whether the user has just logged out, and whether they still pressed keys before the page reloaded. The value survives that
 * reload.
 */
const LEFT_BY = new WindowValue<'logout' | 'logout, typing on' | null>('left-by', null);

const goesOn = (event: KeyboardEvent) => typesText(event) || event.key === 'Tab';

/**
 * Notes whether the user goes on typing after the logout, until the page closes. The login page then ignores the rest of that
 * typing.
 */
export function watchForTypingAfterLogout(): void {
  LEFT_BY.set('logout');
  window.addEventListener('keydown', event => goesOn(event) && LEFT_BY.set('logout, typing on'), true);
}

/**
 * Ignores text that the user started typing before the login page was visible, until they stop typing for a moment. `stands` is
 * true once the page is shown.
 */
export function useIgnoreTypingAfterLogout(stands: boolean): void {
  useEffect(() => {
    if (!LEFT_BY.get()) return;
    const hear = (event: KeyboardEvent) => goesOn(event) && ignorePressAndTyping(event);
    window.addEventListener('keydown', hear, true);
    const stop = () => window.removeEventListener('keydown', hear, true);
    if (!stands) return stop;
    if (LEFT_BY.get() === 'logout, typing on') startIgnoringTyping();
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
