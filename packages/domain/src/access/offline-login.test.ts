import { expect, test } from 'vitest';
import { offlineLoginDecision } from './offline-login.ts';

const allowed = { allowed: true };
const expired = { allowed: false, reason: 'window-expired' };
const behind = { allowed: false, reason: 'clock-behind' };
const login = '2025-03-01T10:00:00.000Z';

test.each([
  ['at the moment of the login itself', login, login, login, allowed],
  ['exactly seven days after the login', login, login, '2025-03-08T10:00:00.000Z', allowed],
  ['one millisecond after the seven days', login, login, '2025-03-08T10:00:00.001Z', expired],
  ['a time with a UTC offset', login, login, '2025-03-08T15:30:00.000+05:30', allowed],
  ['a clock ten minutes behind', login, '2025-03-05T10:10:00.000Z', '2025-03-05T10:00:00.000Z', allowed],
  ['a clock more than ten minutes behind', login, '2025-03-05T10:10:00.001Z', '2025-03-05T10:00:00.000Z', behind],
  ['a clock set back at the end of the window', login, '2025-03-08T10:05:00.000Z', '2025-03-08T09:56:00.000Z', expired],
  ['no latest time stored', login, '', '2025-03-02T10:00:00.000Z', expired],
  ['a login later than the latest stored time', '2025-03-02T10:00:00.001Z', login, '2025-03-02T10:00:00.000Z', expired],
])('%s', (_, lastOnlineLoginAt, latestSeenAt, now, decision) => {
  expect(offlineLoginDecision({ lastOnlineLoginAt, latestSeenAt, now, windowDays: 7 })).toEqual(decision);
});
