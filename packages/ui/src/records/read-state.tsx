import { Loading } from '@orvane/ui-kit';
import { ChangesOff } from './changes-off.tsx';
import { LoadProblem } from './load-problem.tsx';
import type { AdminData } from './use-admin-data.ts';

type ReadStateProps = {
  read: Pick<AdminData<unknown>, 'data' | 'problem' | 'changesOff' | 'reload'>;
  loggedInOffline: boolean;
  /** What the screen changes, as in "Staff". */
  what: string;
};

/** Above a screen's records: why they can't be read or changed, or that they are being read for the first time. */
export function ReadState({ read, loggedInOffline, what }: ReadStateProps) {
  const { data, problem, changesOff, reload } = read;
  const isFirstRead = !loggedInOffline && data === null && problem === null;
  return (
    <>
      <ChangesOff cause={changesOff} what={what} onRetry={reload} />
      <LoadProblem problem={problem} onRetry={reload} />
      {isFirstRead && <Loading from="server" onRetry={reload} />}
    </>
  );
}
