import { drop, ignorePressAndTypingUntilNoticeClosed, isIncompletePress, useLoadPhase } from '@orvane/ui-kit';
import { type ReactNode, useLayoutEffect, useRef } from 'react';

type HeldWhileSavingProps = { isSaving: boolean; className: string; children: ReactNode };

const CHANGES = ['keydown', 'beforeinput', 'mousedown', 'click'] as const;

/** A form that ignores input while it is being saved. If saving takes long, it also looks disabled. */
export function SavingFieldset({ isSaving, className, children }: HeldWhileSavingProps) {
  const part = useRef<HTMLFieldSetElement>(null);
  const hadFocus = useRef<Element>(null);
  // Most saves are fast, so the form is disabled only if saving takes long. Disabling it every time would delay the display of
  // the saved invoice.
  const isLong = ['shown', 'slow'].includes(useLoadPhase(isSaving)) && isSaving;
  useLayoutEffect(() => {
    const { current } = part;
    const focused = document.activeElement;
    const { current: before } = hadFocus;
    hadFocus.current = isSaving ? focused : null;
    // After an error, the field that had the focus before saving gets it back, unless the user has moved on.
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

/**
 * Blocks a key or click while saving, and shows the notice about ignored keys. Shortcuts and Esc still work, because they take the
 * user to other parts of the application.
 */
function holdBack(event: Event): void {
  if (event instanceof KeyboardEvent) {
    const leadsElsewhere = event.ctrlKey || event.altKey || event.metaKey || event.key === 'Escape';
    if (leadsElsewhere || isIncompletePress(event)) return;
  }
  // The notice isn't shown for Enter or a double click. After Ctrl+Enter or a click on "Save invoice", they are the second press
  // of a double press. After Ctrl+P, Enter is meant for the print dialog. This dialog then shows that it still waits for Enter.
  const isAgain = event instanceof KeyboardEvent ? event.key === 'Enter' : event instanceof MouseEvent && event.detail > 1;
  if (isAgain) drop(event);
  else ignorePressAndTypingUntilNoticeClosed(event);
}
