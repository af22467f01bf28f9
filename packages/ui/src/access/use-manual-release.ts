import type { SessionUser } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { useCallback, useEffect, useState } from 'react';
import { screensFor } from '../frame/menu/screen-table.ts';
import { isDialogOpen } from '../keys/window-keys.ts';
import { useNewest } from '../reading/use-newest.ts';
import { Kept } from './kept.ts';

/** The last answer holds for the next person too, until there is a newer one. */
const MANUAL_RELEASE = new Kept('manual-release', true);

/** Whether the lab releases results by hand: true unless it is known to release them by itself. */
export function useManualRelease(api: Pick<Bridge, 'approvalMode'>, { permissions }: SessionUser) {
  const [manualRelease, setManualRelease] = useState(() => MANUAL_RELEASE.get());
  const beginRead = useNewest();

  const offered = (manualRelease: boolean) => screensFor(permissions, { manualRelease }).length;
  const matters = offered(true) !== offered(false);
  const readRelease = useCallback(async () => {
    if (!matters) return;
    const isNewest = beginRead();
    const mode = await api.approvalMode().catch(() => undefined);
    // Not under an open dialog: its screen may leave the menu, and the rest of a password go elsewhere. The next sync asks again.
    if (mode === undefined || !isNewest() || isDialogOpen()) return;
    MANUAL_RELEASE.set(mode !== 'automatic');
    setManualRelease(mode !== 'automatic');
  }, [api, beginRead, matters]);

  useEffect(() => {
    readRelease();
  }, [readRelease]);
  return { manualRelease, readRelease };
}
