import type { ReactNode, Ref } from 'react';
import { LOCK_LABEL, REFRESH_LABEL } from './frame-words.ts';
import { PadlockIcon, TurningArrowIcon } from './menu-icons.tsx';

type FootStripProps = {
  /** The element in which the open page shows its shortcut keys. */
  keysSlot: Ref<HTMLDivElement>;
  onRefresh: () => void;
  onLock: () => void;
  syncStatus: ReactNode;
};

const STRIP_BUTTON =
  'inline-flex min-h-7 items-center gap-1.5 rounded-field px-1.5 text-fine font-bold text-rail-muted hover:text-rail-ink focus-visible:outline-rail-mark';

/** The status bar at the bottom of the window: the page's shortcut keys, the buttons to refresh and lock, and the sync status. */
export function FootStrip({ keysSlot, onRefresh, onLock, syncStatus }: FootStripProps) {
  return (
    <section
      aria-label="Keys and sync"
      data-foot=""
      className="flex min-h-9 shrink-0 flex-wrap items-center gap-x-4 bg-rail px-4 py-1 text-rail-ink"
    >
      <div ref={keysSlot} className="flex min-w-0 flex-1 basis-80 flex-wrap gap-x-4" />
      <div role="group" aria-label="This computer" className="flex shrink-0 items-center gap-1.5">
        <button
          type="button"
          aria-label="Refresh this screen"
          title={REFRESH_LABEL}
          aria-keyshortcuts="F5"
          onClick={onRefresh}
          className={STRIP_BUTTON}
        >
          <TurningArrowIcon />
          Refresh
        </button>
        <button type="button" title={LOCK_LABEL} aria-keyshortcuts="Control+L" onClick={onLock} className={STRIP_BUTTON}>
          <PadlockIcon />
          Lock
        </button>
        <span aria-hidden="true" className="mx-1 h-5 w-px bg-rail-lift" />
        {syncStatus}
      </div>
    </section>
  );
}
