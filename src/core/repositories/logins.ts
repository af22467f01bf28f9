/*
 * Keeps the login data in `local_login` and facts about the whole computer in `local_state`, and
 * reads people and settings from the saved directory. Methods that return a promise pass their
 * work to `queued`, while the directory methods at the end read at once and return the value
 * itself. An online login rewrites the row of a person and resets both failure counts. Between
 * online logins, the counts change one attempt at a time.
 */
import type { DirectoryPerson, LocalLogin, LoginStore, OfflineFailures, OnlineLogin } from '@orvane/application';
import type Database from 'better-sqlite3-multiple-ciphers';
import { readSavedLabSettings, savedLabFeatures, storedDirectoryVersion } from './directory.ts';
import { advanceLatestSeen, getLocalState, LATEST_SEEN_KEY, OFFLINE_FAILURES_KEY, setLocalState } from './local-state.ts';
import { columns, listEveryField } from './sql.ts';
import { noteLogin } from './sync-overdue.ts';
import type { QueuedCall } from './transaction-queue.ts';

const LOGIN_COLUMNS = columns(
  listEveryField<LocalLogin>()([
    'staffId',
    'username',
    'passwordHash',
    'pinHash',
    'pinFailures',
    'passwordFailures',
    'lastOnlineLoginAt',
  ]),
);

/**
 * Stores what users need offline: the data to log in, unlock the computer and confirm sensitive steps. `SessionManager` decides
 * what is allowed.
 */
export class SqliteLogins implements LoginStore {
  readonly #db: Database;
  readonly #queued: QueuedCall;
  readonly #byUsername;
  readonly #byStaffId;
  readonly #releaseUsername;
  readonly #saveOnline;
  readonly #setPin;
  readonly #addPinFailure;
  readonly #clearPinFailures;
  readonly #addPasswordFailure;
  readonly #clearPasswordFailures;
  readonly #person;

  constructor(db: Database, queued: QueuedCall) {
    this.#db = db;
    this.#queued = queued;
    this.#byUsername = db.prepare<[string], LocalLogin>(`SELECT ${LOGIN_COLUMNS} FROM local_login WHERE username = ?`);
    this.#byStaffId = db.prepare<[string], LocalLogin>(`SELECT ${LOGIN_COLUMNS} FROM local_login WHERE staff_id = ?`);
    // Deletes the row of anyone else who has this user name. The person who logs in is spared,
    // because the row also holds the PIN.
    this.#releaseUsername = db.prepare<[OnlineLogin]>(
      'DELETE FROM local_login WHERE username = :username AND staff_id <> :staffId',
    );
    // `pin_hash` is missing from the update on purpose, so a person keeps the PIN after another
    // online login. Both failure counts go back to 0.
    this.#saveOnline = db.prepare<[OnlineLogin]>(`
      INSERT INTO local_login (staff_id, username, password_hash, last_online_login_at)
      VALUES (:staffId, :username, :passwordHash, :lastOnlineLoginAt)
      ON CONFLICT (staff_id) DO UPDATE SET
        username = excluded.username, password_hash = excluded.password_hash,
        last_online_login_at = excluded.last_online_login_at, pin_failures = 0, password_failures = 0`);
    // A new PIN clears the failures of the old one, but not the password failures.
    this.#setPin = db.prepare<[pinHash: string, staffId: string]>(
      'UPDATE local_login SET pin_hash = ?, pin_failures = 0 WHERE staff_id = ?',
    );
    // Counts and reads in one statement, so the number returned is the one this attempt produced:
    // 0 becomes 1, and 1 is returned.
    this.#addPinFailure = db.prepare<[string], { count: number }>(
      'UPDATE local_login SET pin_failures = pin_failures + 1 WHERE staff_id = ? RETURNING pin_failures AS count',
    );
    this.#clearPinFailures = db.prepare<[string]>('UPDATE local_login SET pin_failures = 0 WHERE staff_id = ?');
    this.#addPasswordFailure = db.prepare<[string], { count: number }>(
      'UPDATE local_login SET password_failures = password_failures + 1 WHERE staff_id = ? RETURNING password_failures AS count',
    );
    this.#clearPasswordFailures = db.prepare<[string]>('UPDATE local_login SET password_failures = 0 WHERE staff_id = ?');
    // Has no condition on `deactivated_at`, so people who were deactivated are found too. The
    // caller has to look at `deactivatedAt`.
    this.#person = db.prepare<[string], Omit<DirectoryPerson, 'permissions'> & { permissions: string }>(
      'SELECT id, name, deactivated_at AS deactivatedAt, permissions FROM directory_staff WHERE id = ?',
    );
  }

  byUsername(username: string): Promise<LocalLogin | null> {
    return this.#queued(() => this.#byUsername.get(username) ?? null);
  }

  byStaffId(staffId: string): Promise<LocalLogin | null> {
    return this.#queued(() => this.#byStaffId.get(staffId) ?? null);
  }

  /** A user name belongs to the last person who logged in online with it. Its previous user must log in online again. */
  saveOnlineLogin(login: OnlineLogin): Promise<void> {
    return this.#queued(() => {
      // Must run before the row is saved. The insert handles only a conflict on `staff_id`, not
      // another person's row with the same user name.
      this.#releaseUsername.run(login);
      this.#saveOnline.run(login);
      noteLogin(this.#db, login.lastOnlineLoginAt);
      // Written directly and not through the function `advanceLatestSeen`, so an online login can
      // also move the time back, for example from 2 to 1 November.
      setLocalState(this.#db, LATEST_SEEN_KEY, login.lastOnlineLoginAt);
    });
  }

  /**
   * Updates an existing row only. For a person without a stored login, nothing is saved and no
   * error is raised.
   */
  setPin(staffId: string, pinHash: string): Promise<void> {
    return this.#queued(() => void this.#setPin.run(pinHash, staffId));
  }

  /**
   * Returns the number of failures including this one, or 0 if the person has no stored login. 0
   * therefore never means that a failure was counted.
   */
  addPinFailure(staffId: string): Promise<number> {
    return this.#queued(() => this.#addPinFailure.get(staffId)?.count ?? 0);
  }

  clearPinFailures(staffId: string): Promise<void> {
    return this.#queued(() => void this.#clearPinFailures.run(staffId));
  }

  addPasswordFailure(staffId: string): Promise<number> {
    return this.#queued(() => this.#addPasswordFailure.get(staffId)?.count ?? 0);
  }

  clearPasswordFailures(staffId: string): Promise<void> {
    return this.#queued(() => void this.#clearPasswordFailures.run(staffId));
  }

  /**
   * Null means that nothing was saved yet. The failures are one JSON value under a single key, so
   * they belong to the computer and not to a row in `local_login`.
   */
  offlineFailures(): Promise<OfflineFailures | null> {
    return this.#queued(() => {
      const text = getLocalState(this.#db, OFFLINE_FAILURES_KEY);
      return text === null ? null : JSON.parse(text);
    });
  }

  /**
   * Replaces the whole stored value, so the caller must pass everything that should remain.
   */
  saveOfflineFailures(failures: OfflineFailures): Promise<void> {
    return this.#queued(() => setLocalState(this.#db, OFFLINE_FAILURES_KEY, JSON.stringify(failures)));
  }

  latestSeenAt(): Promise<string | null> {
    return this.#queued(() => getLocalState(this.#db, LATEST_SEEN_KEY));
  }

  /**
   * Unlike `saveOnlineLogin`, this can't move the latest time back: an earlier time or text that
   * isn't a time leaves it as it is.
   */
  advanceLatestSeen(at: string): Promise<void> {
    return this.#queued(() => {
      noteLogin(this.#db, at);
      advanceLatestSeen(this.#db, at);
    });
  }

  /**
   * Null means that no number of days is known, which differs from a stored 0. The same goes for
   * `lockMinutes`.
   */
  offlineDays(): Promise<number | null> {
    return this.#queued(() => readSavedLabSettings(this.#db)?.offlineDays ?? null);
  }

  /**
   * Returns null for a person who isn't in the saved directory. The permissions are a JSON text in
   * the table and are parsed here.
   */
  directoryPerson(staffId: string): DirectoryPerson | null {
    const row = this.#person.get(staffId);
    return row ? { ...row, permissions: JSON.parse(row.permissions) } : null;
  }

  directoryVersion(): string | null {
    return storedDirectoryVersion(this.#db);
  }

  labFeatures(): string[] {
    return savedLabFeatures(this.#db);
  }

  lockMinutes(): number | null {
    return readSavedLabSettings(this.#db)?.lockMinutes ?? null;
  }
}
