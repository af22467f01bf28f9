import type { SyncStatus } from '@orvane/application';
import { useEffect } from 'react';

/**
 * Reloads the page if nobody can log in before the next sync, because this computer was asleep or offline for too long. The page then
 * shows the progress of that sync.
 */
export function useReloadIfOverdue(status: SyncStatus | undefined): void {
  const isOverdue = status?.firstSync?.isReturning ?? false;
  useEffect(() => {
    if (isOverdue) window.location.reload();
  }, [isOverdue]);
}
