import type { Bridge } from '@orvane/requests';
import { usePolled } from '../reading/use-polled.ts';
import { UpdateAction } from './update-action.tsx';
import { offersUpdate, useUpdateStatus } from './use-update-status.ts';

/** How often the page checks whether the lab's server requires a newer version of the application, in ms. */
const POLL_MS = 5000;

/** Returns whether the lab's server refuses this computer until the application on it is updated. */
export function useHeldForUpdate(api: Pick<Bridge, 'syncStatus'>): boolean {
  return usePolled(async () => (await api.syncStatus()).upgradeRequired, POLL_MS).value ?? false;
}

type UpdateNoticeProps = {
  /** Whether this computer already has the lab's data. */
  setUp: boolean;
  /** Without `api`, the notice has no buttons to download and install the update. */
  api?: Bridge | undefined;
};

/** Says on the login page that this computer must be updated, and offers the update. */
export function UpdateNotice({ setUp, api }: UpdateNoticeProps) {
  return (
    <div role="status" className="grid gap-2 rounded-field border border-warn bg-warn-tint px-4 py-3 text-small text-ink">
      <p className="font-bold text-warn">This computer needs an update.</p>
      <p>
        {setUp
          ? 'What you save here is kept and sent after the update. For work others must see at once, use an updated computer.'
          : 'Install the new version of Orvane before this computer can be set up.'}
      </p>
      {api && <UpdateNoticeAction api={api} />}
    </div>
  );
}

function UpdateNoticeAction({ api }: { api: Bridge }) {
  const { status, refresh } = useUpdateStatus(api);
  if (!offersUpdate(status)) return null;
  return <UpdateAction api={api} status={status} refresh={refresh} where="notice" />;
}
