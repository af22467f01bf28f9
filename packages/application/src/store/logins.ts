/** A user's login data, stored when they last logged in online. With this data, they can log in and unlock offline. */
export interface LocalLogin {
  staffId: string;
  /** The user name in lower case. */
  username: string;
  passwordHash: string;
  pinHash: string | null;
  pinFailures: number;
  passwordFailures: number;
  lastOnlineLoginAt: string;
}

export type OnlineLogin = Pick<LocalLogin, 'staffId' | 'username' | 'passwordHash' | 'lastOnlineLoginAt'>;

/** Failed offline logins on this computer, for all user names together. */
export interface OfflineFailures {
  count: number;
  lastFailureAt: string;
}

export interface DirectoryPerson {
  id: string;
  name: string;
  deactivatedAt: string | null;
  permissions: string[];
}

/** What this computer stores for offline logins. Methods that return a promise run in a transaction of their own. */
export interface LoginStore {
  byUsername(username: string): Promise<LocalLogin | null>;
  byStaffId(staffId: string): Promise<LocalLogin | null>;
  saveOnlineLogin(login: OnlineLogin): Promise<void>;
  setPin(staffId: string, pinHash: string): Promise<void>;
  /** Returns the number of failures including this one, or 0 if the user has no login on this computer. */
  addPinFailure(staffId: string): Promise<number>;
  clearPinFailures(staffId: string): Promise<void>;
  addPasswordFailure(staffId: string): Promise<number>;
  clearPasswordFailures(staffId: string): Promise<void>;
  offlineFailures(): Promise<OfflineFailures | null>;
  saveOfflineFailures(failures: OfflineFailures): Promise<void>;
  latestSeenAt(): Promise<string | null>;
  /**
   * Stores this time, unless a later one is already stored. By comparing the clock with the stored time, the application notices
   * if the clock was set back. Also stores this time as that of the last login.
   */
  advanceLatestSeen(at: string): Promise<void>;
  offlineDays(): Promise<number | null>;
  directoryPerson(staffId: string): DirectoryPerson | null;
  directoryVersion(): string | null;
  labFeatures(): string[];
  lockMinutes(): number | null;
}
