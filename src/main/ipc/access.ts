import { LOGGED_OUT } from '@orvane/domain';
import type { access } from '@orvane/requests';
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

export const accessRows: Rows<typeof access> = {
  sessionState: noSession(({ runtime, pageWatch }) => (runtime ? pageWatch.stateFor(runtime.core.session) : LOGGED_OUT)),
  login: labComputer(loginSchema, ({ username, password }, { session }) => session.login(username, password)),
  loginWithPin: labComputer(loginPinSchema, ({ username, pin }, { session }) => session.loginWithPin(username, pin)),
  changeRequiredPassword: labComputer(changePasswordSchema, ({ currentPassword, newPassword }, { session }) =>
    session.changeRequiredPassword(currentPassword, newPassword),
  ),
  setPin: labComputer(pinSchema, ({ pin, password }, { session }) => session.setPin(pin, password)),
  unlockWithPin: labComputer(unlockPinSchema, ({ staffId, pin }, { session }) => session.unlockWithPin(staffId, pin)),
  unlockWithPassword: labComputer(unlockPasswordSchema, ({ staffId, password }, { session }) =>
    session.unlockWithPassword(staffId, password),
  ),
  lock: labComputer(noPayload, (_, { session }) => session.lock()),
  logout: labComputer(noPayload, (_, { session }) => session.logout()),
  confirmSensitive: labComputer(confirmSensitiveSchema, ({ secret }, { session }) => session.confirmSensitive(secret)),
};
