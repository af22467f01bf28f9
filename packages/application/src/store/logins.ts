/** A person's login kept from their last online one, so that they can log in and unlock without the server. */
export interface LocalLogin {
  staffId: string;
  /** In lower case. */
  username: string;
  passwordHash: string;
  /** Null when no PIN is set. */
  pinHash: string | null;
  pinFailures: number;
  passwordFailures: number;
  lastOnlineLoginAt: string;
}

export type OnlineLogin = Pick<LocalLogin, 'staffId' | 'username' | 'passwordHash' | 'lastOnlineLoginAt'>;

/** Failed offline logins on this computer, whatever name was typed. */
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

/** What this computer keeps for logins without the server. A promise is a run of its own; the rest answer at once. */
export interface LoginStore {
  byUsername(username: string): Promise<LocalLogin | null>;
  byStaffId(staffId: string): Promise<LocalLogin | null>;
  saveOnlineLogin(login: OnlineLogin): Promise<void>;
  setPin(staffId: string, pinHash: string): Promise<void>;
  /** Gives the count after this failure; 0 when the person has no login here. */
  addPinFailure(staffId: string): Promise<number>;
  clearPinFailures(staffId: string): Promise<void>;
  addPasswordFailure(staffId: string): Promise<number>;
  clearPasswordFailures(staffId: string): Promise<void>;
  offlineFailures(): Promise<OfflineFailures | null>;
  saveOfflineFailures(failures: OfflineFailures): Promise<void>;
  latestSeenAt(): Promise<string | null>;
  /** Moves the latest time seen forward, never back. */
  advanceLatestSeen(at: string): Promise<void>;
  offlineDays(): Promise<number | null>;
  directoryPerson(staffId: string): DirectoryPerson | null;
  directoryVersion(): string | null;
  labFeatures(): string[];
  lockMinutes(): number | null;
}
