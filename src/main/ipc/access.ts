/*
 * Connects the access requests to the session manager, each payload being described by a schema.
 * Requests that log in or unlock go through `loginOrUnlock`, which can lock the session again
 * straight after a successful check. The session state can be asked for before anybody has logged
 * in, and even without a runtime, in which case the answer is `LOGGED_OUT`.
 */
import type { SessionManager } from '@orvane/application';
import { LOGGED_OUT } from '@orvane/domain';
import type { access } from '@orvane/requests';
import type { z } from 'zod';
import {
  changePasswordSchema,
  confirmSensitiveSchema,
  loginPinSchema,
  loginSchema,
  pinSchema,
  unlockPasswordSchema,
  unlockPinSchema,
} from './payloads/access.ts';
import { noPayload } from './payloads/shared.ts';
import { labComputer, noSession, type Rows } from './row.ts';

/**
 * Handles a login or unlocking. If this computer's last sync was too long ago, the user stays behind the lock screen until the
 * next one is complete. A wrong password or PIN is refused as usual.
 */
const loginOrUnlock = <Checked extends z.ZodType, Data>(
  schema: Checked,
  check: (session: SessionManager, payload: z.output<Checked>) => Promise<Data>,
) =>
  labComputer(schema, async (payload, { session, sync }) => {
    // This must come first, because it decides whether there is a current session. If it throws,
    // the sync isn't looked at and the refusal reaches the caller.
    const outcome = await check(session, payload);
    // The sync is asked only if the check left somebody logged in. The outcome is returned even if
    // the session was just locked, so a successful result doesn't prove that the session is
    // unlocked.
    if (session.current() && (await sync.isOverdue())) session.lock();
    return outcome;
  });

export const accessRows: Rows<typeof access> = {
  sessionState: noSession(({ runtime, pageWatch }) => (runtime ? pageWatch.stateFor(runtime.core.session) : LOGGED_OUT)),
  login: loginOrUnlock(loginSchema, (session, { username, password }) => session.login(username, password)),
  loginWithPin: loginOrUnlock(loginPinSchema, (session, { username, pin }) => session.loginWithPin(username, pin)),
  changeRequiredPassword: labComputer(changePasswordSchema, ({ currentPassword, newPassword }, { session }) =>
    session.changeRequiredPassword(currentPassword, newPassword),
  ),
  setPin: labComputer(pinSchema, ({ pin, password }, { session }) => session.setPin(pin, password)),
  unlockWithPin: loginOrUnlock(unlockPinSchema, (session, { staffId, pin }) => session.unlockWithPin(staffId, pin)),
  unlockWithPassword: loginOrUnlock(unlockPasswordSchema, (session, { staffId, password }) =>
    session.unlockWithPassword(staffId, password),
  ),
  lock: labComputer(noPayload, (_, { session }) => session.lock()),
  logout: labComputer(noPayload, (_, { session }) => session.logout()),
  confirmSensitive: labComputer(confirmSensitiveSchema, ({ secret }, { session }) => session.confirmSensitive(secret)),
};
