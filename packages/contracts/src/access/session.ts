// The login state of a computer, as the back end sends it to the window.

export interface SessionUser {
  staffId: string;
  name: string;
  permissions: readonly string[];
  /** True if the user has a PIN on this computer. */
  pinSet: boolean;
  /** True after an offline login, or once the server has ended the session. */
  offline: boolean;
}

export type LockedUser = Pick<SessionUser, 'staffId' | 'name' | 'pinSet'>;

export interface LabChoice {
  id: string;
  name: string;
}

export interface SessionState {
  /** `locked` means that users are logged in, but none of them is active. */
  status: 'active' | 'locked' | 'logged-out';
  user: SessionUser | null;
  /** All logged-in users except `user`. They can unlock the computer with their password or PIN. */
  lockedUsers: LockedUser[];
  /** After how many minutes without user activity the application locks itself. */
  lockMinutes: number;
  labFeatures: string[];
  /** The labs that the user can switch to. Empty if the user is offline; the optional fields below are then missing. */
  labs: LabChoice[];
  actingLabId: string | null;
  homeLabId?: string;
  companyAdmin?: boolean;
}
