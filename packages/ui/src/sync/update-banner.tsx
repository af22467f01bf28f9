import type { Bridge } from '@orvane/requests';
import { classes } from '@orvane/ui-kit';
import { useState } from 'react';
import { WindowValue } from '../saving/window-value.ts';
import { UpdateAction } from './update-action.tsx';
import { offersUpdate, useUpdateStatus } from './use-update-status.ts';

/** The versions for which the user has clicked "Later". Kept until the window closes. */
const PUT_OFF = new WindowValue<readonly string[]>('put-off-updates', []);

/** The banner at the top of the window that offers an update. */
export function UpdateBanner({ api }: { api: Bridge }) {
  const { status, refresh } = useUpdateStatus(api);
  const [, putOff] = useState<string>();
  if (!offersUpdate(status)) return null;
  const { state, required, version } = status;
  if (state === 'available' && !required && PUT_OFF.get().includes(version)) return null;
  return (
    <div
      role="status"
      className={classes('border-b px-4 py-2 text-small', required ? 'border-warn bg-warn-tint text-warn' : 'bg-paper text-ink')}
    >
      <UpdateAction
        api={api}
        status={status}
        refresh={refresh}
        where="banner"
        onLater={() => {
          PUT_OFF.set([...PUT_OFF.get(), version]);
          putOff(version);
        }}
      />
    </div>
  );
}
