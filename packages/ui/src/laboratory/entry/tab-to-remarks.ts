import type { KeyboardEvent } from 'react';
import { stops } from './entry-stops.ts';

/**
 * After the last value, Tab leads through the buttons "+ Add remark". They come last, so that users who type with Tab get from one
 * test's values straight to the next test's. Tab reaches them from the last test to the first, because the user has just typed in
 * the last test. From the first test's button, Tab leads to the next control after `end`.
 */
export function tabToRemarks(event: KeyboardEvent<HTMLElement>, end: HTMLElement | null): void {
  const { key, shiftKey, target, currentTarget } = event;
  if (key !== 'Tab' || event.defaultPrevented || !(target instanceof HTMLElement)) return;
  const buttons = [...currentTarget.querySelectorAll<HTMLElement>('[data-adds-remark]')].reverse();
  const way = [stops(currentTarget, 'tab').at(-1), ...buttons, end];
  const at = way.indexOf(target);
  const next = at < 0 ? null : way[at + (shiftKey ? -1 : 1)];
  if (!next) return;
  next.focus();
  if (next !== end) event.preventDefault();
}
