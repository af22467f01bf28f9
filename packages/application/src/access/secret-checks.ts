// Checks passwords and PINs against what this computer keeps. Nobody is ever locked out; after five failures each check
// waits longer first. A name that has no login here costs the same time and work as a wrong password.
import { offlineLoginDecision } from '@orvane/domain';
import type { Clock, LocalLogin, LoginStore } from '../store/index.ts';

export interface SecretHasher {
  hash(secret: string): Promise<string>;
  /** Never fails: what cannot be checked does not fit. */
  verify(secret: string, stored: string): Promise<boolean>;
}

const FREE_PASSWORD_FAILURES = 5;
const MAX_PASSWORD_DELAY_SECONDS = 60;
/** A PIN with so many failures is not even tried until the right password was given. */
export const MAX_PIN_FAILURES = 5;
/** After so long without a failure, this computer's offline failures are forgotten. */
const OFFLINE_QUIET_MS = 15 * 60_000;

/** Nobody's password; it only gives checks that have no hash of their own something to work on. */
const DECOY = 'the decoy that stands in for a missing login';

/** How long the try that makes `failures`, itself counted, waits before its check. */
export function passwordDelayMs(failures: number): number {
  if (failures <= FREE_PASSWORD_FAILURES) return 0;
  return 1000 * Math.min(2 ** (failures - FREE_PASSWORD_FAILURES), MAX_PASSWORD_DELAY_SECONDS);
}

/** The hash of a PIN that may be tried; null when none is set or too many tries have failed. */
export const usablePin = (login: LocalLogin | null): string | null =>
  login && login.pinFailures < MAX_PIN_FAILURES ? login.pinHash : null;

/** The person as the staff list has them, with the instant by which they were let in. */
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
  /** Made at the start, so that the first check against it takes no longer than the others. */
  readonly #dummyHash: Promise<string>;

  constructor(deps: SecretCheckDeps) {
    this.#deps = deps;
    this.#dummyHash = deps.hasher.hash(DECOY).catch(() => '');
  }

  /** Costs what a real check costs. */
  async dummyVerify(secret: string): Promise<false> {
    await this.#deps.hasher.verify(secret, await this.#dummyHash);
    return false;
  }

  /** A try without the server: its failure counts against this computer, whoever was named. No hash: nobody to check. */
  async offlineAttempt(stored: string | null, secret: string): Promise<boolean> {
    const { store, hasher, clock } = this.#deps;
    const failures = (await this.#recentOfflineFailures()) + 1;
    await this.#wait(failures);
    const right = stored === null ? await this.dummyVerify(secret) : await hasher.verify(secret, stored);
    if (!right) await store.saveOfflineFailures({ count: failures, lastFailureAt: clock.now().toISOString() });
    return right;
  }

  /** A password typed by someone known here. The try is counted before the check, so that one cut short counts too. */
  async passwordAttempt(login: LocalLogin, password: string): Promise<boolean> {
    await this.#wait(await this.#deps.store.addPasswordFailure(login.staffId));
    const right = await this.#deps.hasher.verify(password, login.passwordHash);
    if (right) await this.forgiveFailures(login.staffId);
    return right;
  }

  /** Never waits: the count ends the tries. Answers the failures so far, this try counted as one. */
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

  /** Whether a person may work here on the strength of their last online login. */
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

  /** A time that cannot be read, or lies ahead, does not forgive. */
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
