import type { SessionState } from '@orvane/contracts';

/** A session in which nobody is in: what counts while the real one can't be read. */
export const LOGGED_OUT: SessionState = {
  status: 'logged-out',
  user: null,
  lockedUsers: [],
  lockMinutes: 5,
  labFeatures: [],
  labs: [],
  actingLabId: null,
};
