import { type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import { Button } from '../buttons/button.tsx';
import { keyHint } from '../dialogs/key-hint.ts';
import { LeftArrow } from './back-button.tsx';

export type DetailCrumbProps = {
  /** The page or record that the back button opens, such as "Patients" or a client's name. */
  up: { label: string; onUp: () => void };
  /** The title shown beside the back button, such as "Enter results". */
  here: ReactNode;
  /** Makes the Esc key work like a click on the back button. */
  escape?: boolean;
};

/** A narrow bar with a title and a back button. Shown above a record or form that was opened inside a pane. */
export function DetailCrumb({ up, here, escape: goesUpOnEscape = false }: DetailCrumbProps) {
  const bar = useRef<HTMLDivElement>(null);
  const goUp = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.defaultPrevented) return;
    // Ignores Esc while a dialog is open, because the key is then meant for the dialog. Also ignores it while this screen is
    // hidden.
    if (document.querySelector('dialog:modal') || !bar.current?.checkVisibility()) return;
    event.preventDefault();
    up.onUp();
  });

  useEffect(() => {
    if (!goesUpOnEscape) return;
    window.addEventListener('keydown', goUp);
    return () => window.removeEventListener('keydown', goUp);
  }, [goesUpOnEscape]);

  const name = `Back to ${up.label}`;
  return (
    <div ref={bar} className="flex min-w-0 items-center gap-1.5 border-b pb-1.5 text-small text-muted">
      <Button
        variant="text"
        size="xs"
        aria-label={name}
        aria-keyshortcuts={goesUpOnEscape ? 'Escape' : undefined}
        title={goesUpOnEscape ? keyHint(name, 'Esc') : name}
        onClick={up.onUp}
        className="min-w-0 font-bold"
      >
        <LeftArrow small />
        <span aria-hidden="true" className="truncate">
          {up.label}
        </span>
      </Button>
      <span aria-hidden="true">/</span>
      <span className="min-w-0 truncate font-semibold text-ink">{here}</span>
    </div>
  );
}
