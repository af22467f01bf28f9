import type { Bridge } from '@orvane/requests';
import { UpdateAction } from './update-action.tsx';
import { offersUpdate, useUpdateStatus } from './use-update-status.ts';

type UpdateNoticeProps = {
  /** What is possible only after the update, such as "anyone can log in". Undefined if people can go on working. */
  before?: string;
  /** Without `api`, the notice has no buttons to download and install the update. */
  api?: Bridge | undefined;
};

/** Says on the login page that this computer must be updated, and offers the update. */
export function UpdateNotice({ before, api }: UpdateNoticeProps) {
  return (
    <div role="status" className="grid gap-2 rounded-field border border-warn bg-warn-tint px-4 py-3 text-small text-ink">
      <p className="font-bold text-warn">This computer needs an update.</p>
      <p>
        {before
          ? `Install the new version of Orvane before ${before}.`
          : 'What you save here is kept and sent after the update. For work others must see at once, use an updated computer.'}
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
