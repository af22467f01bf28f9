import type { SessionUser } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { useCallback, useEffect, useState } from 'react';
import { isDialogOpen } from '../keys/window-keys.ts';
import { screensFor } from '../menu/screen-table.ts';
import { useNewestRequest } from '../reading/use-newest-request.ts';
import { WindowValue } from '../saving/window-value.ts';

/** Whether a person must approve results. After a login, the page uses this last known value until the setting is loaded. */
const MANUAL_RELEASE = new WindowValue('manual-release', true);

/**
 * `manualRelease` says whether a person must approve results. It is loaded only if it changes which screens the user can open.
 * For other users, the value may be out of date.
 */
export function useManualApprovalSetting(api: Pick<Bridge, 'approvalMode'>, { permissions }: SessionUser) {
  const [manualRelease, setManualRelease] = useState(() => MANUAL_RELEASE.get());
  const beginRead = useNewestRequest();

  const offered = (manualRelease: boolean) => screensFor(permissions, { manualRelease }).length;
  const matters = offered(true) !== offered(false);
  const readRelease = useCallback(async () => {
    if (!matters) return;
    const isNewest = beginRead();
    const mode = await api.approvalMode().catch(() => undefined);
    // While a dialog is open, a change of the lab's approval setting is ignored until the next sync. Otherwise the approval page
    // could disappear while the user types a password in its dialog. The rest of the password would then go into another field.
    if (mode === undefined || !isNewest() || isDialogOpen()) return;
    MANUAL_RELEASE.set(mode !== 'automatic');
    setManualRelease(mode !== 'automatic');
  }, [api, beginRead, matters]);

  useEffect(() => {
    readRelease();
  }, [readRelease]);
  return { manualRelease, readRelease };
}
