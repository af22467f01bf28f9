import type { Bridge, UpdateStatus } from '@orvane/requests';
import { useState } from 'react';
import { usePolled } from '../reading/use-polled.ts';

/** How often the page asks the back end whether an update is available, in ms. */
const POLL_MS = 5000;
const POLL_DOWNLOADING_MS = 1000;

export type UpdateReading = {
  /** Whether an update is available. Null until this has loaded, and while it can't be loaded. */
  status: UpdateStatus | null;
  refresh: () => Promise<void>;
};

export function useUpdateStatus(api: Pick<Bridge, 'updateStatus'>): UpdateReading {
  const [isDownloading, setDownloading] = useState(false);
  async function read(): Promise<UpdateStatus | null> {
    const status = await api.updateStatus().catch(() => null);
    setDownloading(status?.state === 'downloading');
    return status;
  }
  const { value = null, refresh } = usePolled(read, isDownloading ? POLL_DOWNLOADING_MS : POLL_MS);
  return { status: value, refresh };
}

export type OfferedUpdate = UpdateStatus & { version: string };

export const offersUpdate = (status: UpdateStatus | null): status is OfferedUpdate =>
  status !== null && status.state !== 'none' && status.version !== null;
