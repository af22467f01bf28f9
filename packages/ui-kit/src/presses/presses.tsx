import { useEffect, useLayoutEffect, useReducer, useRef, useSyncExternalStore } from 'react';
import { createPortal } from 'react-dom';
import { topDialog } from '../dialogs/top-dialog.ts';
import { ErrorBoundary } from '../pages/error-boundary.tsx';
import { hearPresses } from './hear-presses.ts';
import { missed, onMissed } from './missed.ts';
import { hearTurnedOff } from './turned-off.ts';
import { hearTypedAhead } from './typed-ahead.ts';
import { hearUnpressed } from './unpressed.ts';

/** Stands once in each window, before all else: hears its presses, and says when some were dropped. */
export function Presses() {
  const last = useSyncExternalStore(onMissed, missed);
  useLayoutEffect(hearTypedAhead, []);
  useLayoutEffect(hearPresses, []);
  useLayoutEffect(hearUnpressed, []);
  useLayoutEffect(hearTurnedOff, []);
  return (
    last && (
      <ErrorBoundary instead={null}>
        <MissedNotice last={last} />
      </ErrorBoundary>
    )
  );
}

/** Screen readers are silent while keys are pressed, and for so long after, in ms. */
const SILENT_MS = 700;

function MissedNotice({ last }: { last: unknown }) {
  const [said, sayAgain] = useReducer((times: number) => times + 1, 0);
  useEffect(() => {
    const timer = setTimeout(sayAgain, SILENT_MS);
    return () => clearTimeout(timer);
  }, [last]);
  // Of what stands beside a dialog nothing is read out, though it may show over it.
  const place = useSyncExternalStore(onDialogs, topDialog) ?? document.body;
  const notice = useRef<HTMLParagraphElement>(null);
  // Shown anew, it stands over a dialog that has opened since. One that goes in this very moment takes it along, and it comes again.
  useLayoutEffect(() => {
    if (notice.current?.isConnected) notice.current.togglePopover(true);
  }, [place]);
  return createPortal(
    <p
      ref={notice}
      role="alert"
      popover="manual"
      className="fixed inset-auto top-4 left-1/2 m-0 w-max max-w-[calc(100vw-32px)] -translate-x-1/2 rounded-field border border-warn bg-paper px-3 py-2 text-body font-semibold text-warn shadow-over"
    >
      <span key={said}>The screen changed while you were typing. Your last keys were not used. Press Esc, then continue.</span>
    </p>,
    place,
  );
}

/** They open at the end of the page, and leave it when they close. */
function onDialogs(change: () => void): () => void {
  const watch = new MutationObserver(change);
  watch.observe(document.body, { childList: true });
  return () => watch.disconnect();
}
