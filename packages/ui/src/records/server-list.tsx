import { classes } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { ReadState } from './read-state.tsx';
import type { AdminData } from './use-admin-data.ts';

type ServerListProps = {
  read: AdminData<unknown>;
  loggedInOffline: boolean;
  /** The plural name of the listed records, such as "Staff". It is used in messages. */
  what: string;
  /** More messages to show above the list, such as one with an Undo button. */
  notices?: ReactNode;
  /** The list itself, shown once the data has loaded. */
  children: ReactNode;
};

/** A list of records from the server. If it can't be loaded or changed, messages above it explain why. */
export function ServerList({ read, loggedInOffline, what, notices, children }: ServerListProps) {
  const isRead = read.data !== null;
  return (
    <div className="flex h-full flex-col">
      {/* The page has no padding around a list that fills it, so padding is added around the messages. */}
      <div className={classes('grid gap-2 empty:hidden', isRead && 'p-3')}>
        <ReadState read={read} loggedInOffline={loggedInOffline} what={what} />
        {notices}
      </div>
      {isRead && <div className="min-h-0 flex-1">{children}</div>}
    </div>
  );
}
