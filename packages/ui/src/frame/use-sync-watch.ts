import type { SyncStatus } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { usePolled } from '../reading/use-polled.ts';

type SyncWatch = {
  /** The last one that could be read; null before the first. */
  status: SyncStatus | null;
  /** It can't be read now. */
  unreadable: boolean;
  refresh: () => Promise<void>;
  /** Hears each finished sync; gives back the way to stop hearing. */
  onSynced: (listener: () => void) => () => void;
};

/** Reads the sync status again and again, and tells all who listen, in the order they came, when a sync has finished. */
export function useSyncWatch(api: Pick<Bridge, 'syncStatus'>, pollMs: number, onFinished: () => void): SyncWatch {
  const held = useRef<{ text: string; status: SyncStatus }>(undefined);
  async function read(): Promise<SyncStatus | 'unreadable'> {
    const status = await api.syncStatus().catch(() => null);
    if (!status) return 'unreadable';
    const text = JSON.stringify(status);
    // The same answer stays the same record, so that nothing is drawn again for it.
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
