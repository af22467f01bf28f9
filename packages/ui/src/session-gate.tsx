import type { SessionState, SessionUser } from '@orvane/contracts';
import { hasPermission } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Suspense, useEffect, useMemo, useState } from 'react';
import { LockScreen } from './access/lock-screen.tsx';
import { LoginScreen } from './access/login-screen.tsx';
import { useKeepPermissionsWhileTyping } from './access/use-keep-permissions-while-typing.ts';
import { useManualApprovalSetting } from './access/use-manual-approval-setting.ts';
import { useSession } from './access/use-session.ts';
import { type FlagsLink, FlagsProvider } from './flags/flags-link.ts';
import { AppShell } from './frame/app-shell.tsx';
import { lazyScreen, preloadScreenFiles } from './frame/lazy-screen.tsx';
import { refuseAfterLabChange } from './frame/refuse-after-lab-change.ts';
import { createScreens } from './frame/screen-registry.tsx';
import { withSharedReads } from './frame/shared-reads.ts';
import type { PatientView } from './frame/use-record-opening.tsx';
import { isAway } from './menu/away.ts';
import { screenLabels } from './menu/screen-table.ts';
import { AwayContext } from './reading/lab-time-zone.ts';

const PatientRecordDialog = lazyScreen(
  async () => (await import('./laboratory/patient/patient-record-dialog.tsx')).PatientRecordDialog,
);

const LOCK_REFUSED = 'This computer could not lock. Log in to carry on.';

/** Shows the login page, the lock screen, or the application for the logged-in user. */
export function SessionGate({ api }: { api: Bridge }) {
  const session = useSession(api);
  useEffect(() => {
    preloadScreenFiles();
  }, []);

  if (!session.shown) return null;
  const { state, lockRefused, someoneElse } = session.shown;
  const { user, lockMinutes, lockedUsers } = state;
  if (lockRefused) {
    return <LoginScreen api={api} lockMinutes={lockMinutes} onLoggedIn={session.arrive} notice={LOCK_REFUSED} />;
  }
  if (user) return <AtWork key={user.staffId} api={api} session={session} state={state} user={user} />;
  if (lockedUsers.length > 0 && !someoneElse) {
    return (
      <LockScreen
        api={api}
        people={lockedUsers}
        draftsCleared={session.draftsCleared}
        onUnlocked={session.arrive}
        onSomeoneElse={() => session.askForSomeoneElse(true)}
      />
    );
  }
  return (
    <LoginScreen
      api={api}
      lockMinutes={lockMinutes}
      onLoggedIn={session.arrive}
      onBack={lockedUsers.length > 0 ? () => session.askForSomeoneElse(false) : undefined}
    />
  );
}

type AtWorkProps = { api: Bridge; session: ReturnType<typeof useSession>; state: SessionState; user: SessionUser };

/** The application for one logged-in user. */
function AtWork({ api: bridge, session: { readAgain, lock, logOut }, state, user: loggedIn }: AtWorkProps) {
  const [hasDraft, setHasDraft] = useState(false);
  const user = useKeepPermissionsWhileTyping(loggedIn, hasDraft);
  const { lockMinutes, labs, labFeatures, actingLabId, homeLabId = null } = state;
  // `actingLabId` becomes null if the server ends the session. The screens must keep their `api` then, because some of them would
  // lose unsaved text with a new one.
  const [labId, setLabId] = useState(actingLabId);
  if (actingLabId !== null && actingLabId !== labId) setLabId(actingLabId);
  const api = useMemo(() => withSharedReads(refuseAfterLabChange(bridge, labId)), [bridge, labId]);
  const { manualRelease, readRelease } = useManualApprovalSetting(api, user);
  const { flags, tellFlags } = useFlagsLink(api, user);
  // Whether the user was offline at the login. If the server ends the session later, `user.offline` becomes true, but this value
  // stays the same. Otherwise, some pages would close their forms and lose unsaved text.
  const [loggedInOffline] = useState(user.offline);
  const screens = useMemo(
    () => createScreens({ api, user, loggedInOffline, state, manualRelease, readSessionAgain: readAgain }),
    [api, user, loggedInOffline, state, manualRelease, readAgain],
  );
  const viewPatient: PatientView = (patient, close) => (
    <Suspense>
      <PatientRecordDialog
        patient={patient}
        api={api}
        canEdit={hasPermission(user.permissions, 'patients.write')}
        onClose={close}
      />
    </Suspense>
  );
  return (
    <AwayContext value={isAway(state)}>
      <FlagsProvider value={flags}>
        <AppShell
          api={api}
          user={user}
          lockMinutes={lockMinutes}
          screens={screens}
          labels={screenLabels(labFeatures.includes('letterhead-designer'))}
          manualRelease={manualRelease}
          labs={labs}
          actingLabId={actingLabId}
          homeLabId={homeLabId}
          // While the user has switched to another lab, patients can't be shown, because this computer stores only the patients
          // of its own lab.
          patientView={isAway(state) ? undefined : viewPatient}
          onDraft={setHasDraft}
          onLabPicked={readAgain}
          onLock={lock}
          onLogout={logOut}
          onPinSet={readAgain}
          onSynced={() => {
            readRelease();
            tellFlags();
          }}
        />
      </FlagsProvider>
    </AwayContext>
  );
}

/**
 * Creates a new `flags` object only if `user` is a new object. Each new `flags` object makes all components reload their flags
 * (the server's warnings about records).
 */
function useFlagsLink(api: Bridge, user: SessionUser) {
  const [listeners] = useState(() => new Set<() => void>());
  const flags = useMemo(
    (): FlagsLink => ({
      api,
      permissions: user.permissions,
      onSynced(listener) {
        listeners.add(listener);
        return () => listeners.delete(listener);
      },
    }),
    [api, user, listeners],
  );
  function tellFlags() {
    for (const listener of [...listeners]) listener();
  }
  return { flags, tellFlags };
}
