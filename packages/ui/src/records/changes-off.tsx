import { Notice } from '@orvane/ui-kit';
import { LoadProblem } from './load-problem.tsx';
import type { ChangesOffCause } from './use-admin-data.ts';

/** `what` is the plural name of what the screen changes: "Staff", "Changes to tests". */
const CHANGES_OFF: Record<ChangesOffCause, (what: string) => string> = {
  OFFLINE_LOGIN: what =>
    `${what} are changed on the server. You logged in offline, so changes are turned off: log out and log in online to manage them.`,
  OFFLINE: () => 'No connection. Changes are turned off until the server can be reached.',
  NEEDS_ONLINE_LOGIN: () => 'Your online login has ended, so changes are turned off. Log out and log in online.',
};

type ChangesOffProps = {
  cause: ChangesOffCause | null;
  what: string;
  /** The screen's `reload`: without it a lost connection keeps the changes off until the screen is opened anew. */
  onRetry?: () => void;
};

/** Why nothing can be changed on the screen now; nothing while changes are on. */
export function ChangesOff({ cause, what, onRetry }: ChangesOffProps) {
  if (cause === null) return null;
  const words = CHANGES_OFF[cause](what);
  if (cause === 'OFFLINE' && onRetry) return <LoadProblem problem={words} onRetry={onRetry} />;
  return <Notice tone="problem">{words}</Notice>;
}
