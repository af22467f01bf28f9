/*
 * Logs a user in with a password or a PIN, and has a temporary password replaced first where the
 * back end asks for it. The outer component watches for inactivity and polls the sync status; the
 * inner one holds the typed values and the current step, and is thrown away as a whole when the
 * login starts again. Each submit goes through `useAttempt`, which gets the work to do and a
 * function that forgets the secrets after a failure. A changed password doesn't log anyone in: it
 * leads back to the first step, where the new one must be typed.
 */
import type { SyncStatus } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { Button, ChoiceGroup, Notice, PasswordField, PinField, TextField } from '@orvane/ui-kit';
import { type ReactNode, type SyntheticEvent, useState } from 'react';
import { usePolled } from '../reading/use-polled.ts';
import { useAttempt } from '../saving/use-attempt.ts';
import { refusedComputerText } from '../sync/sync-status-words.ts';
import { UpdateNotice } from '../sync/update-notice.tsx';
import { Checking } from './checking.tsx';
import {
  FORGOT,
  LOG_IN_AGAIN,
  type LoginStep,
  METHODS,
  OFFLINE_NOTE,
  OUTDATED_COMPUTER_PROBLEMS,
  PASSWORD_PROBLEMS,
  PIN_HINT,
  POLL_MS,
  REFUSED_COMPUTER_PROBLEMS,
  TITLES,
} from './login-words.ts';
import { SignInLayout } from './sign-in-layout.tsx';
import { useFocusFirstFieldOn } from './use-focus-first-field.ts';
import { useInactivity } from './use-inactivity.ts';
import { useReloadIfOverdue } from './use-reload-if-overdue.ts';

type LoginScreenProps = {
  api: Bridge;
  /**
   * Minutes without activity after which the page starts again.
   */
  lockMinutes: number;
  /** Resolves once the page after the login is shown. */
  onLoggedIn: () => Promise<unknown>;
  /** Returns to the lock screen, which lists all logged-in users. Undefined if nobody is logged in. */
  onBack?: (() => void) | undefined;
  /** A message shown until the first login attempt. */
  notice?: string | undefined;
};

/** The login page. After a period without activity it is cleared, so that the next person can't find a half-typed password. */
export function LoginScreen({ lockMinutes, ...rest }: LoginScreenProps) {
  const { api } = rest;
  const [restarts, setRestarts] = useState(0);
  useInactivity(lockMinutes, () => {
    // After a period without activity, the login starts again from the beginning. If the user was asked to change their password,
    // `lock` makes the back end forget that unfinished login. The form is cleared even if `lock` fails.
    api.lock().catch(() => {});
    // The number is the key of `LoginSteps`. Going from 0 to 1 makes React drop the old instance
    // with its step, its fields and its error, so no field has to be cleared one by one.
    setRestarts(restarts + 1);
  });
  const sync = usePolled(() => api.syncStatus(), POLL_MS).value;
  useReloadIfOverdue(sync);
  return <LoginSteps key={restarts} {...rest} sync={sync} />;
}

/** Returns whether the last attempt to reach the server failed. A computer that hasn't tried yet doesn't count as offline. */
function useKnownOffline(api: Pick<Bridge, 'syncStatus'>): boolean {
  const read = async () => {
    const { online, lastError } = await api.syncStatus();
    // `online: false` with `lastError: null` means that no attempt has failed yet, which gives
    // false. With an error it gives true.
    return !online && lastError !== null;
  };
  // Until the first reading arrives there is no value, and the computer counts as not known to be
  // offline.
  return usePolled(read, POLL_MS).value ?? false;
}

type LoginStepsProps = Omit<LoginScreenProps, 'lockMinutes'> & { sync: SyncStatus | undefined };

function LoginSteps({ api, onLoggedIn, onBack, notice: firstNotice, sync }: LoginStepsProps) {
  const offline = useKnownOffline(api);
  const refused = sync ? refusedComputerText(sync) : null;
  const [step, setStep] = useState<LoginStep>('credentials');
  const [username, setUsername] = useState('');
  // Kept during the `password-change` step, because `changeRequiredPassword` needs the old
  // password together with the new one.
  const [password, setPassword] = useState('');
  /** The typed PIN or new password. */
  const [value, setValue] = useState('');
  const [again, setAgain] = useState('');
  // The prop only gives the first value. Later messages, such as the one after a password change,
  // replace it here.
  const [notice, setNotice] = useState(firstNotice);
  // A refusal by the server comes before a needed update if both apply. Without either, or before
  // the first sync reading, no special words are passed.
  const computerProblems = refused ? REFUSED_COMPUTER_PROBLEMS : sync?.upgradeRequired ? OUTDATED_COMPUTER_PROBLEMS : undefined;
  // The words follow the step: while a new password is chosen, those about the computer don't
  // apply, even if it is refused.
  const { submit, problem, busy, setProblem } = useAttempt(step === 'password-change' ? PASSWORD_PROBLEMS : computerProblems);

  function forgetNew() {
    setValue('');
    setAgain('');
  }
  // Every change of step goes through here, so no error, PIN or new password is carried into the
  // next step. The username stays.
  function go(next: LoginStep) {
    setProblem(null);
    forgetNew();
    if (next !== 'password-change') setPassword('');
    setStep(next);
  }
  // The message is set after the step and replaces the old one. Called without a message, as by
  // the `Start again` button, it removes the notice.
  function restart(message?: string) {
    go('credentials');
    setNotice(message);
  }

  // If a new password is required, it returns before `onLoggedIn`, since the user isn't logged in
  // yet. Otherwise the password is cleared only once the next page is shown. A refused login
  // throws before that, and the `forget` function given to `submit` clears it instead.
  async function logIn() {
    setNotice(undefined);
    const { status } = await api.login(username.trim(), password);
    if (status === 'password-change-required') return go('password-change');
    await onLoggedIn();
    setPassword('');
  }
  async function logInWithPin() {
    await api.loginWithPin(username.trim(), value);
    await onLoggedIn();
    setValue('');
  }
  async function changePassword() {
    // The code is thrown like a refusal from the back end, so `useAttempt` finds its text in
    // `PASSWORD_PROBLEMS`. It must come before the request, so that a mistyped password is never
    // saved.
    if (value !== again) throw new Error('PASSWORDS_DIFFER');
    await api.changeRequiredPassword(password, value);
    restart(LOG_IN_AGAIN);
  }

  const back = onBack && (
    <Button variant="text" size="sm" aria-label="Back to the lock screen" disabled={busy} onClick={onBack} className="-ml-1.5">
      ‹ Back
    </Button>
  );
  const buttonState = { busy, offline };
  if (step === 'password-change') {
    return (
      <SignInLayout title={TITLES[step]} offline={offline}>
        {back && <div>{back}</div>}
        <p className="text-muted">This login needs a new password before it can be used. Use at least 10 characters.</p>
        <Form problem={problem} onSubmit={event => submit(event, changePassword, forgetNew)}>
          <PasswordField
            label="New password"
            value={value}
            onChange={event => setValue(event.target.value)}
            isBeforeField
            autoFocus
            required
          />
          <PasswordField label="New password again" value={again} onChange={event => setAgain(event.target.value)} required />
          {problem && <Notice tone="problem">{problem}</Notice>}
          <Submit {...buttonState}>Change password</Submit>
          <Button variant="text" size="sm" disabled={busy} onClick={() => restart()}>
            Start again
          </Button>
        </Form>
      </SignInLayout>
    );
  }

  const withPassword = step === 'credentials';
  // Both ways of logging in share one form. The work and what is forgotten after a failure must be
  // chosen together, or a failed login would leave its secret in the field.
  const work = withPassword ? logIn : logInWithPin;
  const forget = withPassword ? () => setPassword('') : forgetNew;
  return (
    <SignInLayout title={TITLES[step]} offline={offline}>
      {back && <div>{back}</div>}
      <ChoiceGroup
        legend="Log in with"
        labelStyle="hidden"
        value={step}
        options={METHODS}
        onChange={next => {
          // A choice made during an attempt is ignored. Otherwise the running login would end on a
          // step that the user had already left.
          if (!busy) go(next);
        }}
      />
      {sync?.upgradeRequired && <UpdateNotice api={api} />}
      {refused && <Notice>{refused}</Notice>}
      {withPassword && notice && <Notice>{notice}</Notice>}
      <Form problem={problem} onSubmit={event => submit(event, work, forget)}>
        <TextField label="Username" value={username} onChange={event => setUsername(event.target.value)} autoFocus required />
        {withPassword ? (
          <div className="grid gap-1.5">
            <PasswordField label="Password" value={password} onChange={event => setPassword(event.target.value)} required />
            {offline && <p className="text-small text-muted">{OFFLINE_NOTE}</p>}
          </div>
        ) : (
          <div className="grid gap-1.5">
            <PinField label="PIN" value={value} onChange={setValue} required />
            <p className="text-small text-muted">{PIN_HINT}</p>
          </div>
        )}
        {problem && <Notice tone="problem">{problem}</Notice>}
        <Submit {...buttonState}>Log in</Submit>
        {withPassword && <p className="text-small text-muted">{FORGOT}</p>}
      </Form>
    </SignInLayout>
  );
}

type FormProps = { problem: string | null; onSubmit: (event: SyntheticEvent) => void; children: ReactNode };

/**
 * A separate component, so that the focus hook belongs to the form that is on screen. It gets
 * `problem` in order to move the focus back to the first field after a failed attempt.
 */
function Form({ problem, onSubmit, children }: FormProps) {
  return (
    <form ref={useFocusFirstFieldOn(problem)} onSubmit={onSubmit} className="grid gap-4">
      {children}
    </form>
  );
}

/**
 * `Checking` is mounted only while an attempt runs, so each attempt starts with a new one and
 * nothing is left over from the last.
 */
function Submit({ busy, offline, children }: { busy: boolean; offline: boolean; children: ReactNode }) {
  return (
    <div className="grid gap-2">
      {busy && <Checking offline={offline} />}
      <Button type="submit" variant="primary" busy={busy} busyLabel="Checking…">
        {children}
      </Button>
    </div>
  );
}
