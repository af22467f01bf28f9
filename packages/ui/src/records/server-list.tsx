import { Loading } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { ChangesOff } from './changes-off.tsx';
import { LoadProblem } from './load-problem.tsx';
import type { AdminData } from './use-admin-data.ts';

type ServerListProps = {
  read: AdminData<unknown>;
  loggedInOffline: boolean;
  /** What the screen changes, as in "Staff". */
  what: string;
  /** What the last step has to say. */
  notices?: ReactNode;
  /** The mailbox, once there is something to list. */
  children: ReactNode;
};

/** A list with its open record from the lab's server, under the lines that say why it can't be read or changed. */
export function ServerList({ read, loggedInOffline, what, notices, children }: ServerListProps) {
  const { data, problem, changesOff, reload } = read;
  const isFirstRead = !loggedInOffline && data === null && problem === null;
  return (
    <div className="flex h-full flex-col">
      <div className="grid gap-2 p-3 empty:hidden">
        <ChangesOff cause={changesOff} what={what} onRetry={reload} />
        <LoadProblem problem={problem} onRetry={reload} />
        {notices}
        {isFirstRead && <Loading from="server" onRetry={reload} />}
      </div>
      {data !== null && <div className="min-h-0 flex-1">{children}</div>}
    </div>
  );
}
