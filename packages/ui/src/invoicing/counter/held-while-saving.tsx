import { drop, useLoadPhase } from '@orvane/ui-kit';
import { type ReactNode, useLayoutEffect, useRef } from 'react';

type HeldWhileSavingProps = { isSaving: boolean; className: string; children: ReactNode };

const CHANGES = ['keydown', 'beforeinput', 'mousedown', 'click'] as const;

/** A form whose fields take no changes while it is being saved, and look so once that takes long. */
export function HeldWhileSaving({ isSaving, className, children }: HeldWhileSavingProps) {
  const part = useRef<HTMLFieldSetElement>(null);
  const hadFocus = useRef<Element>(null);
  // Most saves take no time, and a frame drawn for them would only put off the one with the invoice.
  const isLong = ['shown', 'slow'].includes(useLoadPhase(isSaving)) && isSaving;
  useLayoutEffect(() => {
    const { current } = part;
    const focused = document.activeElement;
    const { current: before } = hadFocus;
    hadFocus.current = isSaving ? focused : null;
    // After a refusal the hands go on where they were, unless they are elsewhere by now.
    if (before instanceof HTMLElement && current?.contains(before) && focused?.contains(current)) before.focus();
    if (!isSaving || !current) return;
    for (const kind of CHANGES) current.addEventListener(kind, holdBack, true);
    return () => {
      for (const kind of CHANGES) current.removeEventListener(kind, holdBack, true);
    };
  }, [isSaving]);
  return (
    <fieldset ref={part} disabled={isLong} inert={isLong} className={className}>
      {children}
    </fieldset>
  );
}

/** Keys that lead elsewhere go on working. */
function holdBack(event: Event): void {
  const leadsElsewhere =
    event instanceof KeyboardEvent && (event.ctrlKey || event.altKey || event.metaKey || event.key === 'Escape');
  if (!leadsElsewhere) drop(event);
}
