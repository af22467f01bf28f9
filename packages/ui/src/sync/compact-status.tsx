/*
 * Shows the sync state as a lamp with a short text, and opens a panel with the details. The caller
 * supplies the finished wording in `shown`, while this code decides where each part appears: in
 * the status bar everything is folded into one button, and elsewhere the unsent and to-review
 * notices stand beside it. Whether the panel is open is the only state, and clicks outside, Esc
 * and the link to the flags all close it.
 */
import type { SyncStatus } from '@orvane/application';
import { classes, StatusLamp } from '@orvane/ui-kit';
import { useEffect, useRef, useState } from 'react';
import { CHECKING, NotSentList, type StatusShown, ToReview } from './status-parts.tsx';
import { isRetired, PROBLEM } from './sync-status-words.ts';

type CompactStatusProps = {
  shown: StatusShown;
  title: string;
  /** The sync status, or null until it has loaded. */
  status: SyncStatus | null;
  /**
   * Whether the sync status is shown in the status bar at the bottom of the window. If so, the sync status is a single button,
   * and its details open upwards.
   */
  strip: boolean;
};

/** A one-line sync status with a button for details. */
export function CompactStatus({ shown, title, status, strip }: CompactStatusProps) {
  const [open, setOpen] = useState(false);
  const box = useRef<HTMLDivElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  // The window listeners exist only while the panel is open, so a closed panel never swallows an
  // Esc meant for the page.
  useEffect(() => {
    if (!open) return;
    // `box` also contains the button. If a press on the button counted as outside, it would close
    // the panel, and the click that follows would open it again.
    const closeOutside = ({ target }: Event) => {
      if (!(target instanceof Node && box.current?.contains(target))) setOpen(false);
    };
    const closeOnEscape = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return;
      // This Esc only closes the details. It must not also act on the page.
      event.preventDefault();
      event.stopPropagation();
      setOpen(false);
      // Focus returns to the button only if it was inside this component. Otherwise it would be
      // lost with the removed panel, or be taken from a field elsewhere on the page.
      if (box.current?.contains(document.activeElement)) button.current?.focus();
    };
    // The capture phase lets these run before handlers inside the page, which could stop the
    // event. The removal below must pass the same `true`, or the listeners would stay.
    window.addEventListener('pointerdown', closeOutside, true);
    window.addEventListener('keydown', closeOnEscape, true);
    return () => {
      window.removeEventListener('pointerdown', closeOutside, true);
      window.removeEventListener('keydown', closeOnEscape, true);
    };
  }, [open]);

  const { tone, alarm, short, problems, words, onOpenFlags } = shown;
  // Stays undefined if there is no `onOpenFlags`, so the parts that receive it can still tell that
  // there is no link.
  const leadToFlags =
    onOpenFlags &&
    (() => {
      // The panel with the sync details would cover the Flags page, so it is closed.
      setOpen(false);
      onOpenFlags();
    });
  // An alarm comes first. In the status bar, unsent changes come next, then records to review;
  // elsewhere these two have their own elements and would appear twice. Null means that the button
  // shows the normal short text.
  const asksAttention = alarm ?? (strip ? (words?.notSent ?? words?.toReview ?? null) : null);
  // Text for screen readers, because the visible label is hidden from them. Missing lines are
  // dropped, and if none remain, the checking message is used, so the text is never empty.
  const told = [...problems, words?.summary, words?.lastSynced].filter(line => typeof line === 'string');
  const said = told.length > 0 ? told : [CHECKING];
  return (
    <div ref={box} data-tone={tone} title={open ? undefined : title} className="relative flex items-center gap-2 text-fine">
      <button
        ref={button}
        type="button"
        aria-label="Sync details"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
        className={classes(
          'inline-flex min-h-7 items-center gap-1.5 rounded-field px-1 font-bold whitespace-nowrap',
          strip && 'focus-visible:outline-rail-mark',
          asksAttention === null ? strip && 'text-rail-ink' : strip ? 'text-rail-warn' : 'text-warn',
        )}
      >
        <StatusLamp tone={tone} size="sm" />
        <span aria-hidden="true">{asksAttention ?? short}</span>
      </button>
      {!strip && words?.notSent && (
        <button type="button" onClick={() => setOpen(true)} className={classes(PROBLEM, 'underline-offset-3 hover:underline')}>
          {words.notSent}
        </button>
      )}
      {!strip && <ToReview shown={shown} />}
      <div className="sr-only">
        {said.map(line => (
          <p key={line}>{line}</p>
        ))}
      </div>
      {open && <Details shown={{ ...shown, onOpenFlags: leadToFlags }} status={status} strip={strip} />}
    </div>
  );
}

/**
 * The panel with the details. The checking message appears only when there is neither a summary
 * nor a problem. `strip` makes it open upwards with its own scrolling, and adds the to-review part
 * that the status bar has no room for.
 */
function Details({ shown, status, strip }: Pick<CompactStatusProps, 'shown' | 'status' | 'strip'>) {
  const { tone, problems, words, lines } = shown;
  return (
    <section
      aria-label="Sync details"
      className={classes(
        'absolute z-20 grid w-max max-w-[min(24rem,calc(100vw-16px))] gap-2 rounded-sheet border border-edge bg-paper p-4 text-small text-ink shadow-over select-text',
        strip ? 'right-0 bottom-full mb-2 max-h-[calc(100vh-5rem)] overflow-y-auto' : 'top-full left-0 mt-1',
      )}
    >
      <h2 className="flex items-center gap-2 text-body font-semibold">
        <StatusLamp tone={tone} size="sm" />
        This computer and the server
      </h2>
      {problems.map(problem => (
        <p key={problem} className={PROBLEM}>
          {problem}
        </p>
      ))}
      {words ? <p>{words.summary}</p> : problems.length === 0 && <p>{CHECKING}</p>}
      {status !== null && status.pending > 0 && (
        <section>
          <h3 className="font-semibold">
            {isRetired(status) ? 'Not sent' : 'Waiting to send'} · {status.pending}
          </h3>
          <p className="text-muted">
            {isRetired(status)
              ? 'The lab will never get these changes. Enter them again on another computer.'
              : 'Kept on this computer, and sent when the server can take them.'}
          </p>
        </section>
      )}
      {words?.notSent && (
        <section className="grid gap-1 rounded-field border border-warn bg-warn-tint p-2.5">
          <h3 className={PROBLEM}>{words.notSent}</h3>
          <NotSentList lines={lines} />
        </section>
      )}
      {strip && <ToReview shown={shown} />}
      {words?.lastSynced && <p className="text-muted">{words.lastSynced}</p>}
    </section>
  );
}
