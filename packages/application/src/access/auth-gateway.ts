import type { LoginRequest, SessionProfile } from '@orvane/contracts';

export type LoginAnswer =
  | { status: 'ok'; token: string; profile: SessionProfile }
  /** The change token allows nothing but the new password. */
  | { status: 'password-change-required'; changeToken: string };

/** The login routes of the lab's server. Every refusal is an `AccessError` or a `DomainError`. */
export interface AuthGateway {
  /** Fails with `OFFLINE` unless the server itself judged the login. */
  login(request: LoginRequest): Promise<LoginAnswer>;
  pickLab(token: string, labId: string): Promise<SessionProfile>;
  changePassword(changeToken: string, currentPassword: string, newPassword: string): Promise<void>;
  logout(token: string): Promise<void>;
}
