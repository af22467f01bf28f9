import type { SyncStatus } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { lazy, type ReactNode, startTransition, useEffect, useState } from 'react';
import { StartingPage } from './starting-page.tsx';

/** From one answer to the next read while the first copy runs, in ms. */
const SET_UP_POLL_MS = 1000;

const FirstSyncScreen = lazy(async () => ({ default: (await import('./access/first-sync-screen.tsx')).FirstSyncScreen }));

/** Holds a newly activated computer on the first copy of its lab. Once that stands, it never asks again. */
export function SetUpGate({ api, children }: { api: Bridge; children: ReactNode }) {
  const [status, setStatus] = useState<SyncStatus | 'set up'>();

  useEffect(() => {
    let isShown = true;
    let timer: ReturnType<typeof setTimeout>;
    async function read() {
      // What can't be read keeps nobody from the login.
      const answer = await api.syncStatus().catch(() => null);
      if (!isShown) return;
      // The page before stays until what follows is loaded.
      startTransition(() => setStatus(answer?.firstSync ? answer : 'set up'));
      if (answer?.firstSync) timer = setTimeout(read, SET_UP_POLL_MS);
    }
    read();
    return () => {
      isShown = false;
      clearTimeout(timer);
    };
  }, [api]);

  if (status === 'set up') return children;
  if (!status) return <StartingPage />;
  return <FirstSyncScreen status={status} onTryAgain={api.syncNow} api={api} />;
}
