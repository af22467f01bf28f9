import type { LockedUser } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Button, Notice, PasswordField, PinField } from '@orvane/ui-kit';
import { useState } from 'react';
import { usePolled } from '../reading/use-polled.ts';
import { type Attempt, useAttempt } from '../saving/use-attempt.ts';
import { UpdateNotice } from '../sync/update-notice.tsx';
import { Checking } from './checking.tsx';
import { Initials } from './initials.tsx';
import { CLEARED, PROBLEMS } from './lock-words.ts';
import { POLL_MS } from './login-words.ts';
import { SignInLayout } from './sign-in-layout.tsx';
import { useFocusFirstFieldOn } from './use-focus-first-field.ts';
import { useReloadIfOverdue } from './use-reload-if-overdue.ts';

type LockScreenProps = {
  api: Bridge;
  /** The users who can unlock this computer. */
  people: readonly LockedUser[];
  /** The staff ids of users whose unsaved text was cleared when the screen was locked. */
  draftsCleared: readonly string[];
  /** Called after the user has unlocked the application. Resolves once the application is shown again. */
  onUnlocked: (staffId: string) => Promise<unknown>;
  onSomeoneElse: () => void;
};

/** The lock screen: lists the users who are logged in, but nothing that they were working on. */
export function LockScreen({ api, people, draftsCleared, onUnlocked, onSomeoneElse }: LockScreenProps) {
  const [chosen, choose] = useState(people.length === 1 ? people[0] : undefined);
  const pending = useAttempt(PROBLEMS);
  const sync = usePolled(() => api.syncStatus(), POLL_MS).value;
  useReloadIfOverdue(sync);
  return (
    <SignInLayout title="Locked" variant="lock">
      {sync?.upgradeRequired && <UpdateNotice api={api} />}
      {chosen ? (
        <Unlock
          key={chosen.staffId}
          api={api}
          person={chosen}
          pending={pending}
          cleared={draftsCleared.includes(chosen.staffId)}
          onUnlocked={onUnlocked}
          onLogIn={onSomeoneElse}
          onNotMe={() => {
            pending.setProblem(null);
            choose(undefined);
          }}
        />
      ) : (
        <>
          <p className="text-muted">Choose who you are.</p>
          {/* The user may start to type their password while one of these buttons has the focus. `data-question` makes the
              page ignore the rest of that text. Otherwise a Space or Enter in it would select a user. */}
          <ul data-question="" className="grid gap-2">
            {people.map((person, index) => (
              <li key={person.staffId}>
                <Button
                  autoFocus={index === 0}
                  onClick={() => choose(person)}
                  className="w-full justify-start! gap-3! p-2.5! text-start! text-lead! font-semibold wrap-anywhere"
                >
                  <Initials name={person.name} size="row" />
                  {person.name}
                </Button>
              </li>
            ))}
          </ul>
          <Button variant="text" onClick={onSomeoneElse}>
            Someone else
          </Button>
        </>
      )}
    </SignInLayout>
  );
}

type UnlockProps = {
  api: Pick<Bridge, 'unlockWithPin' | 'unlockWithPassword'>;
  person: LockedUser;
  /**
   * The state of the unlock request. It belongs to the lock screen and stays when another user is chosen, so that only one
   * request runs at a time.
   */
  pending: Attempt;
  cleared: boolean;
  onUnlocked: LockScreenProps['onUnlocked'];
  /** Opens the login page. There the server checks the password, because this computer may know only an old one. */
  onLogIn: () => void;
  onNotMe: () => void;
};

/** The form in which the chosen user unlocks the application. */
function Unlock({ api, person, pending, cleared, onUnlocked, onLogIn, onNotMe }: UnlockProps) {
  const { staffId, name, pinSet } = person;
  const { submit, problem, busy, setProblem } = pending;
  const [withPin, setWithPin] = useState(pinSet);
  const [secret, setSecret] = useState('');
  const form = useFocusFirstFieldOn(problem);

  async function unlock() {
    await (withPin ? api.unlockWithPin : api.unlockWithPassword)(staffId, secret);
    await onUnlocked(staffId);
    setSecret('');
  }
  function switchWay() {
    setProblem(null);
    setSecret('');
    setWithPin(!withPin);
  }
  return (
    <>
      <div className="flex items-center gap-3">
        <Initials name={name} size="card" />
        <h2 className="min-w-0 flex-1 font-title text-title font-semibold wrap-anywhere">{name}</h2>
        <Button variant="text" size="sm" disabled={busy} onClick={onNotMe} className="shrink-0">
          Not you?
        </Button>
      </div>
      {cleared && <Notice>{CLEARED}</Notice>}
      <form ref={form} onSubmit={event => submit(event, unlock, () => setSecret(''))} className="grid gap-4">
        {withPin ? (
          <PinField label="PIN" value={secret} onChange={setSecret} autoFocus required />
        ) : (
          <PasswordField label="Password" value={secret} onChange={event => setSecret(event.target.value)} autoFocus required />
        )}
        {problem && <Notice tone="problem">{problem}</Notice>}
        {busy && <Checking />}
        <Button type="submit" variant="primary" busy={busy} busyLabel="Checking…">
          Unlock
        </Button>
        {problem && !withPin && <Button onClick={onLogIn}>Log in online</Button>}
      </form>
      {pinSet && (
        <Button variant="text" size="sm" disabled={busy} onClick={switchWay}>
          {withPin ? 'Use password instead' : 'Use PIN instead'}
        </Button>
      )}
    </>
  );
}
