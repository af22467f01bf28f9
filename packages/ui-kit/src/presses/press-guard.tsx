import { useEffect, useLayoutEffect, useReducer, useRef, useSyncExternalStore } from 'react';
import { createPortal } from 'react-dom';
import { topDialog } from '../dialogs/top-dialog.ts';
import { ErrorBoundary } from '../pages/error-boundary.tsx';
import { trackPresses } from './count-presses.ts';
import { hearPresses } from './hear-presses.ts';
import { noticeShownAt, onIgnoringTypingChange } from './notice.ts';
import { trackDisabledFocusedButton } from './turned-off.ts';
import { undoTextInsertedDuringNotice } from './unpressed.ts';

/**
 * Ignores input that was probably meant for another screen. This must be the page's first component, so that its listeners run
 * first.
 */
export function PressGuard() {
  const shownAt = useSyncExternalStore(onIgnoringTypingChange, noticeShownAt);
  useLayoutEffect(hearPresses, []);
  useLayoutEffect(trackPresses, []);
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

/** Screen readers are silent for this many ms after a key press. The notice about ignored keys is announced again after that. */
const SILENT_MS = 700;

function KeysNotice({ shownAt }: { shownAt: number }) {
  const [said, sayAgain] = useReducer((times: number) => times + 1, 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: Each ignored key starts the time again.
  useEffect(() => {
    const timer = setTimeout(sayAgain, SILENT_MS);
    return () => clearTimeout(timer);
  }, [shownAt]);
  // This notice tells the user that typed keys were ignored. Screen readers skip everything outside an open dialog, so the notice
  // is then added to the dialog.
  const place = useSyncExternalStore(onDialogs, topDialog) ?? document.body;
  const notice = useRef<HTMLParagraphElement>(null);
  // Shows the notice, and shows it again when a dialog opens or closes. Otherwise, a new dialog would cover it. Just after a
  // dialog has closed, the notice may be missing from the page, and `togglePopover` would throw an error.
  // biome-ignore lint/correctness/useExhaustiveDependencies: `place` changes when a dialog opens or closes.
  useLayoutEffect(() => {
    if (notice.current?.isConnected) notice.current.togglePopover(true);
  }, [place]);
  return createPortal(
    // The notice covers the left of the top bar. The buttons of the page, such as "New invoice", are on the right.
    <p
      ref={notice}
      role="alert"
      popover="manual"
      className="fixed inset-auto top-1 left-20 m-0 w-82 rounded-field border border-warn bg-paper px-3 py-1 text-small font-semibold text-warn shadow-over"
    >
      <span key={said}>Your last keys or clicks may not have been used. Look at the screen, press Esc, then continue.</span>
    </p>,
    place,
  );
}

/** Calls `change` when a dialog opens or closes. Dialogs are added to the end of the page, and removed when they close. */
function onDialogs(change: () => void): () => void {
  const watch = new MutationObserver(change);
  watch.observe(document.body, { childList: true });
  return () => watch.disconnect();
}
