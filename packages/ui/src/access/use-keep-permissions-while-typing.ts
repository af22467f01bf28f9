import type { SessionUser } from '@orvane/contracts';
import { useMemo, useState } from 'react';

/**
 * Returns the user with the permissions by which the menu and the pages are shown. Changed permissions only take effect once there
 * is no unsaved text, because a page that closes would lose it. The back end uses the new permissions at once.
 */
export function useKeepPermissionsWhileTyping(user: SessionUser, hasDraft: boolean): SessionUser {
  const [permissions, setPermissions] = useState(user.permissions);
  if (!hasDraft && permissions.join() !== user.permissions.join()) setPermissions(user.permissions);
  return useMemo(() => ({ ...user, permissions }), [user, permissions]);
}
