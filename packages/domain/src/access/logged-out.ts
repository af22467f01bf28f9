import type { SessionState } from '@orvane/contracts';

/** The session state when no user is logged in. It is also used when the session can't be read. */
export const LOGGED_OUT: SessionState = {
  status: 'logged-out',
  user: null,
  lockedUsers: [],
  lockMinutes: 5,
  labFeatures: [],
  labs: [],
  actingLabId: null,
};
