import type { KeyboardEvent } from 'react';

/** Moves to the next or previous tab. The elements with the role "tab" must be in the same order as `ids`. */
export function handleArrowKeysInTabs<Id>(
  event: KeyboardEvent<HTMLElement>,
  ids: readonly Id[],
  active: Id,
  choose: (id: Id) => void,
) {
  const step = event.key === 'ArrowRight' ? 1 : event.key === 'ArrowLeft' ? -1 : 0;
  if (step === 0 || ids.length === 0) return;
  event.preventDefault();
  const at = (ids.indexOf(active) + step + ids.length) % ids.length;
  choose(ids[at] as Id);
  event.currentTarget.querySelectorAll<HTMLElement>('[role="tab"]')[at]?.focus();
}
