import type { Bridge, StartupStatus } from '@orvane/requests';
import { Button, ErrorBoundary, useAppliedTheme } from '@orvane/ui-kit';
import { lazy, Suspense, useCallback, useEffect, useMemo, useState } from 'react';
import { ActivationScreen } from './access/activation-screen.tsx';
import { CentredCard } from './access/centred-card.tsx';
import { CLEARED } from './access/lock-words.ts';
import { ThisComputerContext } from './access/this-computer.ts';
import { SetUpGate } from './set-up-gate.tsx';
import { StartUpCard } from './start-up-cards.tsx';
import { StartingPage } from './starting-page.tsx';

const readSessionGate = async () => ({ default: (await import('./session-gate.tsx')).SessionGate });
const SessionGate = lazy(readSessionGate);

export const App = ({ api }: { api: Bridge }) => (
  <ErrorBoundary instead={<PageFault />}>
    <Started api={api} />
  </ErrorBoundary>
);

/**
 * The error page for errors outside the open page, for example in the menu. It replaces the whole window, so unsaved text is
 * lost.
 */
const PageFault = () => (
  <CentredCard title="This window stopped working">
    <p>Something in it went wrong. {CLEARED}</p>
    <Button variant="primary" autoFocus onClick={() => window.location.reload()}>
      Open it again
    </Button>
  </CentredCard>
);

/** Checks whether the application has started, and shows the right page: activation, an error or the application itself. */
function Started({ api }: { api: Bridge }) {
  useAppliedTheme();
  const [startup, setStartup] = useState<StartupStatus>();

  useEffect(() => {
    let isShown = true;
    readStartup(api).then(status => {
      if (isShown) setStartup(status);
    });
    return () => {
      isShown = false;
    };
  }, [api]);

  const refresh = useCallback(async () => {
    const status = await readStartup(api);
    // Keeps the old object if nothing has changed, so that the pages aren't rendered again.
    if (status.status === 'ready') setStartup(before => (JSON.stringify(before) === JSON.stringify(status) ? before : status));
  }, [api]);

  const thisComputer = useMemo(() => {
    if (startup?.status !== 'ready') return {};
    const { status: _, ...shown } = startup;
    return { ...shown, refresh };
  }, [startup, refresh]);

  const isReady = startup?.status === 'ready';
  useEffect(() => {
    // Starts loading the code of the login page early, while `SetUpGate` checks whether the first sync has finished.
    if (isReady) readSessionGate();
  }, [isReady]);

  if (!startup) return <StartingPage />;
  if (startup.status === 'activation-needed') {
    const goOn = async () => setStartup(await readStartup(api));
    return <ActivationScreen api={api} serverUrl={startup.serverUrl} onActivated={goOn} />;
  }
  if (startup.status !== 'ready') return <StartUpCard startup={startup} />;
  return (
    <ThisComputerContext value={thisComputer}>
      <Suspense>
        {/* Reads the lab’s details again after the first sync, because it has downloaded the logo for the login page. */}
        <SetUpGate api={api} onFirstSynced={refresh}>
          <SessionGate api={api} />
        </SetUpGate>
      </Suspense>
    </ThisComputerContext>
  );
}

const readStartup = (api: Bridge): Promise<StartupStatus> =>
  api.startup().catch(() => ({ status: 'database-error', code: null }));
