import { type RefObject, useEffect, useEffectEvent } from 'react';
import { isCtrl, isDialogOpen } from './window-keys.ts';

/** Makes Ctrl+N click a list's Add button while its page is visible. */
export function useAddKey(button: RefObject<HTMLElement | null>, onAdd: (() => void) | undefined): void {
  const add = useEffectEvent((event: KeyboardEvent) => {
    // `checkVisibility` is needed because some pages stay mounted while they are hidden behind the open one.
    if (!isCtrl(event, 'N') || !onAdd || !button.current?.checkVisibility()) return;
    if (isInDateField(event.target) || isDialogOpen()) return;
    event.preventDefault();
    if (!event.repeat) onAdd();
  });
  useEffect(() => {
    window.addEventListener('keydown', add);
    return () => window.removeEventListener('keydown', add);
  }, []);
}

const isInDateField = (target: EventTarget | null) => target instanceof Element && target.matches('input[type=date]');
