import type { SyncStatus } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { usePolled } from '../reading/use-polled.ts';

type SyncWatch = {
  /** The last status that could be loaded, or null before the first one. */
  status: SyncStatus | null;
  /** Whether the status can't be loaded at the moment. */
  unreadable: boolean;
  refresh: () => Promise<void>;
  /**
   * Calls the listener after each sync, and when the number of unsent changes has changed. Returns a function that removes the
   * listener.
   */
  onSynced: (listener: () => void) => () => void;
};

/**
 * Loads the sync status regularly. After each sync, and when the number of unsent changes has changed, calls the listeners added
 * with the returned `onSynced`, the oldest first. Then calls `onFinished`.
 */
export function useSyncWatch(api: Pick<Bridge, 'syncStatus'>, pollMs: number, onFinished: () => void): SyncWatch {
  const held = useRef<{ text: string; status: SyncStatus }>(undefined);
  async function read(): Promise<SyncStatus | 'unreadable'> {
    const status = await api.syncStatus().catch(() => null);
    if (!status) return 'unreadable';
    const text = JSON.stringify(status);
    // Keeps the old object if nothing has changed, so that components aren't rendered again.
    if (held.current?.text !== text) held.current = { text, status };
    return held.current.status;
  }
  const { value, refresh } = usePolled(read, pollMs);
  const [status, setStatus] = useState<SyncStatus | null>(null);
  if (value && value !== 'unreadable' && value !== status) setStatus(value);

  const [listeners] = useState(() => new Set<() => void>());
  const tellFinished = useEffectEvent(onFinished);
  const lastMark = useRef<string>(undefined);
  const mark = status && `${status.lastSyncedAt ?? ''}|${status.pending}`;
  useEffect(() => {
    if (!mark) return;
    const before = lastMark.current;
    lastMark.current = mark;
    if (before === undefined || before === mark) return;
    for (const listener of [...listeners]) listener();
    tellFinished();
  }, [mark, listeners]);

  const [onSynced] = useState(() => (listener: () => void) => {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  });
  return { status, unreadable: value === 'unreadable', refresh, onSynced };
}
