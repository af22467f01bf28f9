import { useLoadPhase } from '@orvane/ui-kit';
import { type ReactNode, useLayoutEffect, useRef } from 'react';

type HeldWhileSavingProps = { isSaving: boolean; className: string; children: ReactNode };

/** A form whose fields take no changes while it is being saved, and look so once that takes long. */
export function HeldWhileSaving({ isSaving, className, children }: HeldWhileSavingProps) {
  const part = useRef<HTMLFieldSetElement>(null);
  const hadFocus = useRef<HTMLElement>(null);
  const isLong = ['shown', 'slow'].includes(useLoadPhase(isSaving));
  useLayoutEffect(() => {
    const focused = document.activeElement;
    if (isSaving) hadFocus.current = focused instanceof HTMLElement ? focused : null;
    // After a refusal the hands go on where they were, unless they are elsewhere by now.
    else if (focused?.contains(part.current) && part.current?.contains(hadFocus.current)) hadFocus.current?.focus();
  }, [isSaving]);
  return (
    <fieldset ref={part} inert={isSaving} disabled={isSaving && isLong} className={className}>
      {children}
    </fieldset>
  );
}
