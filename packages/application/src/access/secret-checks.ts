// Checks passwords and PINs against the hashes stored on this computer. No login is ever locked: after five wrong passwords, each
// further check waits longer. An unknown user name costs the same time and work as a wrong password.
import { offlineLoginDecision } from '@orvane/domain';
import type { Clock, LocalLogin, LoginStore } from '../store/index.ts';

export interface SecretHasher {
  hash(secret: string): Promise<string>;
  /** Returns whether the secret matches the stored hash. Never throws, and returns false if the hash is unreadable. */
  verify(secret: string, stored: string): Promise<boolean>;
}

const FREE_PASSWORD_FAILURES = 5;
const MAX_PASSWORD_DELAY_SECONDS = 60;
/** After this many wrong PINs, the PIN is refused without a check until the user gives the right password. */
export const MAX_PIN_FAILURES = 5;
/** After this time without a failure, the count of failed offline logins starts again at zero. */
const OFFLINE_QUIET_MS = 15 * 60_000;

/**
 * If a user name is unknown, the typed secret is checked against the hash of this text. Without that check, the quicker response
 * would reveal that the user name is unknown.
 */
const DECOY = 'the decoy that stands in for a missing login';

/**
 * How many milliseconds to wait before a typed password or PIN is checked. `failures` includes this attempt, as if it had failed
 * already.
 */
export function passwordDelayMs(failures: number): number {
  if (failures <= FREE_PASSWORD_FAILURES) return 0;
  return 1000 * Math.min(2 ** (failures - FREE_PASSWORD_FAILURES), MAX_PASSWORD_DELAY_SECONDS);
}

/** The hash of the user's PIN, or null if no PIN is set or it was disabled after too many failures. */
export const usablePinHash = (login: LocalLogin | null): string | null =>
  login && login.pinFailures < MAX_PIN_FAILURES ? login.pinHash : null;

/** A user who may log in offline, with name and permissions from the staff list. `now` is the time of the check. */
export interface AllowedPerson {
  allowed: true;
  name: string;
  permissions: readonly string[];
  now: string;
}

export type OfflineVerdict = AllowedPerson | { allowed: false; refusal: 'CONNECT_TO_LOG_IN' | 'CLOCK_BEHIND' };

export interface SecretCheckDeps {
  store: LoginStore;
  hasher: SecretHasher;
  clock: Clock;
  delay(ms: number): Promise<void>;
}

export class SecretChecks {
  readonly #deps: SecretCheckDeps;
  /**
   * If no password or PIN is stored, the typed one is compared with this hash. Without this comparison, the quicker response
   * would reveal that none is stored. The hash is computed at the start, so that the first such check doesn't take longer.
   */
  readonly #dummyHash: Promise<string>;

  constructor(deps: SecretCheckDeps) {
    this.#deps = deps;
    this.#dummyHash = deps.hasher.hash(DECOY).catch(() => '');
  }

  /** Takes as long as a real check, so that the response time doesn't reveal whether a password or PIN is stored. */
  async dummyVerify(secret: string): Promise<false> {
    await this.#deps.hasher.verify(secret, await this.#dummyHash);
    return false;
  }

  /**
   * Checks a password or PIN offline against its stored hash. If `stored` is null, the attempt always fails. A failure counts for
   * the whole computer, whatever user name was typed.
   */
  async offlineAttempt(stored: string | null, secret: string): Promise<boolean> {
    const { store, hasher, clock } = this.#deps;
    const failures = (await this.#recentOfflineFailures()) + 1;
    await this.#wait(failures);
    const right = stored === null ? await this.dummyVerify(secret) : await hasher.verify(secret, stored);
    if (!right) await store.saveOfflineFailures({ count: failures, lastFailureAt: clock.now().toISOString() });
    return right;
  }

  /**
   * Checks the password of a user known on this computer. The attempt is counted before the check. Otherwise a user could avoid
   * the count by quitting the program during the check.
   */
  async passwordAttempt(login: LocalLogin, password: string): Promise<boolean> {
    await this.#wait(await this.#deps.store.addPasswordFailure(login.staffId));
    const right = await this.#deps.hasher.verify(password, login.passwordHash);
    if (right) await this.forgiveFailures(login.staffId);
    return right;
  }

  /**
   * Checks a PIN. Unlike for passwords, there is no delay after failed attempts, because five failures disable the PIN. The
   * returned `failures` include this attempt, even if the PIN was right.
   */
  async pinAttempt(staffId: string, pinHash: string, pin: string): Promise<{ right: boolean; failures: number }> {
    const failures = await this.#deps.store.addPinFailure(staffId);
    const right = await this.#deps.hasher.verify(pin, pinHash);
    if (right) await this.#deps.store.clearPinFailures(staffId);
    return { right, failures };
  }

  async forgiveFailures(staffId: string): Promise<void> {
    await this.#deps.store.clearPasswordFailures(staffId);
    await this.#deps.store.clearPinFailures(staffId);
  }

  /**
   * Checks whether a user may work offline. They must be on the staff list and have logged in online recently enough, and the
   * clock must not have been set back.
   */
  async offlineRules(login: LocalLogin): Promise<OfflineVerdict> {
    const { store, clock } = this.#deps;
    const person = store.directoryPerson(login.staffId);
    if (!person || person.deactivatedAt !== null) return { allowed: false, refusal: 'CONNECT_TO_LOG_IN' };
    const windowDays = await store.offlineDays();
    if (windowDays === null) return { allowed: false, refusal: 'CONNECT_TO_LOG_IN' };
    const latestSeenAt = (await store.latestSeenAt()) ?? '';
    const now = clock.now().toISOString();
    const decision = offlineLoginDecision({ lastOnlineLoginAt: login.lastOnlineLoginAt, latestSeenAt, now, windowDays });
    if (decision.allowed) return { allowed: true, name: person.name, permissions: person.permissions, now };
    return { allowed: false, refusal: decision.reason === 'clock-behind' ? 'CLOCK_BEHIND' : 'CONNECT_TO_LOG_IN' };
  }

  /**
   * The number of recent failed offline logins. After too many, further attempts are delayed. If the time of the last failure is
   * unreadable or in the future, all failures count as recent.
   */
  async #recentOfflineFailures(): Promise<number> {
    const failures = await this.#deps.store.offlineFailures();
    if (!failures) return 0;
    const sinceLast = this.#deps.clock.now().getTime() - Date.parse(failures.lastFailureAt);
    return sinceLast >= OFFLINE_QUIET_MS ? 0 : failures.count;
  }

  async #wait(failures: number): Promise<void> {
    const ms = passwordDelayMs(failures);
    if (ms > 0) await this.#deps.delay(ms);
  }
}
