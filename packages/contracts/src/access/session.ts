// Who is using a computer, as its back end tells the window.

export interface SessionUser {
  staffId: string;
  name: string;
  permissions: readonly string[];
  /** Has a PIN on this computer. */
  pinSet: boolean;
  /** Logged in without the lab's server, or the server has ended the login since. */
  offline: boolean;
}

export type LockedUser = Pick<SessionUser, 'staffId' | 'name' | 'pinSet'>;

export interface LabChoice {
  id: string;
  name: string;
}

export interface SessionState {
  /** Locked: people are logged in, but nobody is using the computer. */
  status: 'active' | 'locked' | 'logged-out';
  user: SessionUser | null;
  /** Everyone else logged in here, who may take over with their password or PIN. */
  lockedUsers: LockedUser[];
  /** How long the computer may stand idle before the window locks it. */
  lockMinutes: number;
  labFeatures: string[];
  /** The labs that the person may switch to; empty without an online login, as the rest is absent. */
  labs: LabChoice[];
  actingLabId: string | null;
  homeLabId?: string;
  companyAdmin?: boolean;
}
