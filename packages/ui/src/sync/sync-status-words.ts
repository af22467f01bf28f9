// Describes in words whether this computer's data is in sync with the lab's server.
import type { SyncStatus } from '@orvane/application';
import { count } from '../words/count.ts';
import { minutesText } from '../words/minutes-text.ts';
import { computerProblem, RETIRED } from '../words/refusal.ts';
import { serverRefusal } from './server-refusals.ts';

/** Error codes of changes that weren't refused themselves, but wait for another change. */
export const HELD: readonly string[] = ['HELD_BY_UNIT', 'HELD_BY_REFUSED'];

/** Error codes that have a text of their own, so the code itself isn't shown. */
export const STATED_IN_WORDS: readonly string[] = ['OFFLINE', 'UPGRADE_REQUIRED', 'LAB_COMPUTER_BLOCKED', 'LAB_COMPUTER_RETIRED'];

const BLOCKED = 'This computer is not allowed to sync. Ask your administrator. Your data is safe here.';
/** Shown if the server can't accept a change. The change stays on this computer and is sent after an update. */
export const TURNED_AWAY = 'This computer needs an update or support';

export const PROBLEM = 'font-bold text-warn';

/**
 * Whether the last sync has failed, or one has succeeded in the last five minutes. Otherwise, the sync status isn't known: this
 * computer may just have started or woken up, and still be fetching what it has missed.
 */
export const passFinished = ({ lastError, syncedRecently }: SyncStatus): boolean => lastError !== null || syncedRecently;

const isTurnedAway = ({ turnedAway }: SyncStatus) => turnedAway.some(({ reason }) => !HELD.includes(reason));
const unstatedError = ({ lastError }: SyncStatus) =>
  lastError !== null && !STATED_IN_WORDS.includes(lastError) ? lastError : null;

/**
 * Returns the state of the lamp that shows the sync status. Changes that are only waiting to be sent don't count as a problem.
 */
export function lampTone(status: SyncStatus | null, unreadable: boolean): 'warn' | 'idle' | 'ok' {
  if (unreadable) return 'warn';
  if (!status) return 'idle';
  const { upgradeRequired, blocked, conflicts, refused, lastError, clockAheadMinutes } = status;
  if (upgradeRequired || blocked || conflicts > 0 || refused > 0 || lastError !== null || clockAheadMinutes) return 'warn';
  return passFinished(status) ? 'ok' : 'idle';
}

export interface SyncWords {
  /** The connection and the sync in a few words, such as "Online · synced". */
  short: string;
  summary: string;
  notSent: string | null;
  toReview: string | null;
  problems: string[];
  waiting: string[];
  lastSynced: string | null;
}

export function wordsFor(status: SyncStatus): SyncWords {
  const { pending, conflicts, refused, online, lastError } = status;
  const finished = passFinished(status);
  const where = finished ? (online ? 'Online' : 'Offline') : 'Checking sync…';
  const step = changesStep(pending, finished && lastError === null);
  return {
    short: step ? `${where} · ${step.short}` : where,
    summary: step ? `${where} · ${step.summary}` : where,
    notSent: refused > 0 ? `${count(refused, 'change', 'changes')} not sent` : null,
    toReview: conflicts > 0 ? `${count(conflicts, 'conflict', 'conflicts')} to review` : null,
    problems: problemsOf(status),
    waiting: turnedAwayLines(status),
    lastSynced: lastSyncedText(status),
  };
}

function changesStep(pending: number, inStep: boolean) {
  if (pending > 0) return { short: `${pending} waiting`, summary: `${count(pending, 'change', 'changes')} not synced` };
  return inStep ? { short: 'synced', summary: 'All changes synced' } : null;
}

/** Whether the lab's server refuses this computer because it was retired. */
export const isRetired = ({ lastError }: Pick<SyncStatus, 'lastError'>): boolean => lastError === 'LAB_COMPUTER_RETIRED';

/** Explains why the lab's server has blocked this computer. Returns null if the computer isn't blocked. */
export const refusedComputerText = (status: Pick<SyncStatus, 'blocked' | 'lastError'>): string | null =>
  status.blocked ? (isRetired(status) ? RETIRED : BLOCKED) : null;

const DAY_MINUTES = 24 * 60;

function wrongClock({ clockAheadMinutes }: SyncStatus): string | null {
  if (!clockAheadMinutes) return null;
  const minutes = Math.abs(clockAheadMinutes);
  const span = minutes < DAY_MINUTES ? minutesText(minutes) : count(Math.round(minutes / DAY_MINUTES), 'day', 'days');
  const where = clockAheadMinutes > 0 ? 'ahead' : 'behind';
  return `This computer’s clock is ${span} ${where}. Correct it: what is saved here gets the wrong time.`;
}

function problemsOf(status: SyncStatus): string[] {
  const error = unstatedError(status);
  return [
    status.upgradeRequired && 'Update required: this app must be updated to keep syncing. Your data is safe here.',
    refusedComputerText(status),
    wrongClock(status),
    isTurnedAway(status) && TURNED_AWAY,
    error !== null && (computerProblem(error) ?? `Sync problem: ${error}`),
  ].filter(problem => typeof problem === 'string');
}

/** Returns one line for each reason why changes are waiting. */
export const turnedAwayLines = ({ turnedAway }: Pick<SyncStatus, 'turnedAway'>): string[] =>
  turnedAway.map(({ reason, count: changes }) => {
    const many = changes > 1 ? ` (${changes})` : '';
    return `${HELD.includes(reason) ? 'Held' : 'Not sent'}${many}: ${serverRefusal(reason)}`;
  });

function lastSyncedText({ lastSyncedAt, lastError }: SyncStatus): string | null {
  if (lastSyncedAt !== null) return `Last synced: ${new Date(lastSyncedAt).toLocaleString()}`;
  return lastError === null ? null : 'Last synced: never';
}

/** Returns a short warning if someone has to do something, otherwise null. */
export function alarmFor(status: SyncStatus): string | null {
  if (status.upgradeRequired) return 'Update needed';
  if (status.blocked) return isRetired(status) ? 'Computer retired' : 'Can’t sync';
  if (status.lastError === 'DISK_FULL') return 'Disk full';
  if (status.clockAheadMinutes) return 'Clock is wrong';
  if (isTurnedAway(status)) return 'Needs support';
  return unstatedError(status) === null ? null : 'Sync problem';
}
