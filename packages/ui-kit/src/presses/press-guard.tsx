import { useEffect, useLayoutEffect, useReducer, useRef, useSyncExternalStore } from 'react';
import { createPortal } from 'react-dom';
import { topDialog } from '../dialogs/top-dialog.ts';
import { ErrorBoundary } from '../pages/error-boundary.tsx';
import { hearPresses } from './hear-presses.ts';
import { noticeShownAt, onNotice } from './notice.ts';
import { trackDisabledFocusedButton } from './turned-off.ts';
import { undoTextInsertedDuringNotice } from './unpressed.ts';

/** Judges every key and click of a window, and shows when some were ignored. It stands first in the page, so that it hears them first. */
export function PressGuard() {
  const shownAt = useSyncExternalStore(onNotice, noticeShownAt);
  useLayoutEffect(hearPresses, []);
  useLayoutEffect(undoTextInsertedDuringNotice, []);
  useLayoutEffect(trackDisabledFocusedButton, []);
  return (
    shownAt !== null && (
      <ErrorBoundary instead={null}>
        <KeysNotice shownAt={shownAt} />
      </ErrorBoundary>
    )
  );
}

/** Screen readers say nothing until so many ms after the last key. */
const SILENT_MS = 700;

function KeysNotice({ shownAt }: { shownAt: number }) {
  const [said, sayAgain] = useReducer((times: number) => times + 1, 0);
  useEffect(() => {
    const timer = setTimeout(sayAgain, SILENT_MS);
    return () => clearTimeout(timer);
  }, [shownAt]);
  // Screen readers skip everything outside an open dialog.
  const place = useSyncExternalStore(onDialogs, topDialog) ?? document.body;
  const notice = useRef<HTMLParagraphElement>(null);
  // Showing the notice again brings it above a dialog that has opened since. It isn't connected if that dialog has just closed.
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

/** Dialogs are added to the end of the page when they open, and removed when they close. */
function onDialogs(change: () => void): () => void {
  const watch = new MutationObserver(change);
  watch.observe(document.body, { childList: true });
  return () => watch.disconnect();
}
