import type { SessionUser } from '@orvane/contracts';
import { useMemo, useState } from 'react';

/**
 * Returns the user with the permissions by which pages are shown. A permission that was taken away is kept while there is unsaved
 * text, because the text would be lost with its page. The back end refuses requests without the permission at once.
 */
export function useKeepPermissionsWhileTyping(user: SessionUser, hasDraft: boolean): SessionUser {
  const [shownBefore, setShown] = useState(user.permissions);
  const taken = hasDraft ? shownBefore.filter(permission => !user.permissions.includes(permission)).join() : '';
  const shown = useMemo(
    () => (taken === '' ? user : { ...user, permissions: [...user.permissions, ...taken.split(',')] }),
    [user, taken],
  );
  if (shown.permissions.join() !== shownBefore.join()) setShown(shown.permissions);
  return shown;
}
