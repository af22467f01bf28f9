import type { KeyboardEvent } from 'react';

/**
 * The arrow keys of a row of tabs: left and right choose the neighbour, wrapping at the ends, and the focus follows.
 * The tabs are the row's elements of the role "tab", in the order of `ids`.
 */
export function moveAlongTabs<Id>(event: KeyboardEvent<HTMLElement>, ids: readonly Id[], active: Id, choose: (id: Id) => void) {
  const step = event.key === 'ArrowRight' ? 1 : event.key === 'ArrowLeft' ? -1 : 0;
  if (step === 0 || ids.length === 0) return;
  event.preventDefault();
  const at = (ids.indexOf(active) + step + ids.length) % ids.length;
  choose(ids[at] as Id);
  event.currentTarget.querySelectorAll<HTMLElement>('[role="tab"]')[at]?.focus();
}
