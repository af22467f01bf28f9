import { Loading } from '@orvane/ui-kit';
import { ChangesOff } from './changes-off.tsx';
import { LoadProblem } from './load-problem.tsx';
import type { AdminData } from './use-admin-data.ts';

type ReadStateProps = {
  read: Pick<AdminData<unknown>, 'data' | 'problem' | 'changesOff' | 'reload'>;
  loggedInOffline: boolean;
  /** The plural name of the data that users change on this page, such as "Computers". */
  what: string;
};

/** Belongs above a page's records. It shows that they are loading, or why they can't be loaded or changed. */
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
