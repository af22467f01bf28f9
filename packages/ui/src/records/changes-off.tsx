import { Notice } from '@orvane/ui-kit';
import { LoadProblem } from './load-problem.tsx';
import type { ChangesOffCause } from './use-admin-data.ts';

/** Explains why changes are disabled. `what` is the plural name of what the page changes, such as "Staff". */
const CHANGES_OFF: Record<ChangesOffCause, (what: string) => string> = {
  OFFLINE_LOGIN: what =>
    `${what} are changed on the server. You logged in offline, so changes are turned off: log out and log in online to manage them.`,
  OFFLINE: () => 'No connection. Changes are turned off until the server can be reached.',
  NEEDS_ONLINE_LOGIN: () => 'Your online login has ended, so changes are turned off. Log out and log in online.',
};

type ChangesOffProps = {
  cause: ChangesOffCause | null;
  what: string;
  /**
   * Reloads the page's data when the user clicks "Try again". Without this function, nothing can be changed after a lost
   * connection until the page is opened again.
   */
  onRetry?: () => void;
};

/** Explains why nothing can be changed on the page at the moment. Shows nothing while changes are enabled. */
export function ChangesOff({ cause, what, onRetry }: ChangesOffProps) {
  if (cause === null) return null;
  const words = CHANGES_OFF[cause](what);
  if (cause === 'OFFLINE' && onRetry) return <LoadProblem problem={words} onRetry={onRetry} />;
  return <Notice tone="problem">{words}</Notice>;
}
