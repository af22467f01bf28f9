import { type RefObject, useEffect, useRef } from 'react';
import { isCtrl, isDialogOpen } from './window-keys.ts';

/** Lets Ctrl+N press a list screen's one add button, while that screen is in sight. */
export function useAddKey(button: RefObject<HTMLElement | null>, onAdd: (() => void) | undefined): void {
  const latestAdd = useRef(onAdd);
  latestAdd.current = onAdd;

  useEffect(() => {
    function add(event: KeyboardEvent) {
      const drawn = button.current;
      if (!isCtrl(event, 'N') || !latestAdd.current || !drawn) return;
      // The shell keeps some screens mounted behind the open one.
      if (!drawn.checkVisibility() || isInDateField(event.target) || isDialogOpen()) return;
      event.preventDefault();
      if (!event.repeat) latestAdd.current();
    }
    window.addEventListener('keydown', add);
    return () => window.removeEventListener('keydown', add);
  }, [button]);
}

const isInDateField = (target: EventTarget | null) => target instanceof Element && target.matches('input[type=date]');
