import type { LoginRequest, SessionProfile } from '@orvane/contracts';

export type LoginAnswer =
  | { status: 'ok'; token: string; profile: SessionProfile }
  /** The user must choose a new password. `changeToken` allows nothing else. */
  | { status: 'password-change-required'; changeToken: string };

/** The login routes of the lab's server. Every refusal is an `AccessError` or a `DomainError`. */
export interface AuthGateway {
  /** Throws `OFFLINE` if the server couldn't be reached or didn't give a usable response. */
  login(request: LoginRequest): Promise<LoginAnswer>;
  pickLab(token: string, labId: string): Promise<SessionProfile>;
  changePassword(changeToken: string, currentPassword: string, newPassword: string): Promise<void>;
  logout(token: string): Promise<void>;
}
