import type { SyncStatus } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { lazy, type ReactNode, startTransition, useEffect, useState } from 'react';
import { StartingPage } from './starting-page.tsx';

/** The time between a response and the next request while the first sync runs, in ms. */
const SET_UP_POLL_MS = 1000;

const FirstSyncScreen = lazy(async () => ({ default: (await import('./access/first-sync-screen.tsx')).FirstSyncScreen }));

type SetUpGateProps = {
  api: Bridge;
  /** Called when the sync has ended, but not if it ended before the window opened. */
  onFirstSynced: () => void;
  children: ReactNode;
};

/**
 * Shows the progress of the first sync on a new computer, or of the next sync on one that hasn't synced for too long. After that,
 * shows `children` and stops checking the sync status.
 */
export function SetUpGate({ api, onFirstSynced, children }: SetUpGateProps) {
  const [status, setStatus] = useState<SyncStatus | 'set up'>();

  useEffect(() => {
    let isShown = true;
    let timer: ReturnType<typeof setTimeout> | undefined;
    async function read() {
      // If the status can't be loaded, the login page opens.
      const answer = await api.syncStatus().catch(() => null);
      if (!isShown) return;
      // The old page stays visible until the new one has loaded.
      startTransition(() => setStatus(answer?.firstSync ? answer : 'set up'));
      if (answer?.firstSync) {
        // If this computer has just woken up, its next sync might otherwise start a minute later.
        if (!timer && answer.firstSync.isReturning) api.syncNow().catch(() => {});
        timer = setTimeout(read, SET_UP_POLL_MS);
      } else if (timer) {
        // A timer was started only if nobody could log in yet.
        onFirstSynced();
      }
    }
    read();
    return () => {
      isShown = false;
      clearTimeout(timer);
    };
  }, [api, onFirstSynced]);

  if (status === 'set up') return children;
  if (!status) return <StartingPage />;
  return <FirstSyncScreen status={status} onTryAgain={api.syncNow} api={api} />;
}
