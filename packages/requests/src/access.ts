/*
 * Defines the requests for logging in, unlocking, locking and confirming a sensitive action. An
 * entry joins a request name to a function that builds the payload from the caller's arguments,
 * and `answers` adds only the type of the reply.
 */
import type { LoginOutcome } from '@orvane/application';
import type { SessionState, SessionUser } from '@orvane/contracts';
import { request, withoutPayload } from './request.ts';

/**
 * Payload keys come from the parameter names, so renaming a parameter changes what is sent. Login
 * sends a `username`, while unlocking sends a `staffId`.
 */
export const access = {
  sessionState: request('access:sessionState', withoutPayload).answers<SessionState>(),
  login: request('access:login', (username: string, password: string) => ({ username, password })).answers<LoginOutcome>(),
  loginWithPin: request('access:loginWithPin', (username: string, pin: string) => ({ username, pin })).answers<SessionUser>(),
  changeRequiredPassword: request('access:changeRequiredPassword', (currentPassword: string, newPassword: string) => ({
    currentPassword,
    newPassword,
  })),
  setPin: request('access:setPin', (pin: string, password: string) => ({ pin, password })),
  unlockWithPin: request('access:unlockWithPin', (staffId: string, pin: string) => ({ staffId, pin })).answers<SessionUser>(),
  unlockWithPassword: request('access:unlockWithPassword', (staffId: string, password: string) => ({
    staffId,
    password,
  })).answers<SessionUser>(),
  lock: request('access:lock', withoutPayload),
  logout: request('access:logout', withoutPayload),
  confirmSensitive: request('access:confirmSensitive', (secret: string) => ({ secret })).answers<boolean>(),
};
