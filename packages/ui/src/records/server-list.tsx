import { classes } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { ReadState } from './read-state.tsx';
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
  const isRead = read.data !== null;
  return (
    <div className="flex h-full flex-col">
      {/* Around a mailbox the page has no inset of its own. */}
      <div className={classes('grid gap-2 empty:hidden', isRead && 'p-3')}>
        <ReadState read={read} loggedInOffline={loggedInOffline} what={what} />
        {notices}
      </div>
      {isRead && <div className="min-h-0 flex-1">{children}</div>}
    </div>
  );
}
