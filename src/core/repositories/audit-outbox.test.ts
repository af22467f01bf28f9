/*
 * Checks that stored audit events come back complete and in the order they were added, that a
 * repeated id is rejected, and that removing an unknown id does no harm.
 */
import { expect, test } from 'vitest';
import { openTestStore } from '../db/testing.ts';
import { AT } from './records.fixture.ts';

test('audit events are kept unchanged and in order until they are removed', async () => {
  const { auditOutbox, close } = openTestStore();
  const bare = { id: 'b', actorId: null, action: 'staff-login.failed', occurredAt: AT };
  // Has the smaller id but the same time as `bare`, so sorting by id would wrongly put it first.
  const full = { ...bare, id: 'a', targetId: 't', before: { name: 'Ravi' }, after: [1], reason: 'Typing slip' };
  await auditOutbox.add(bare);
  await auditOutbox.add({ ...full });
  await expect(auditOutbox.add(bare)).rejects.toThrow('UNIQUE');
  expect(await auditOutbox.oldest(5)).toStrictEqual([
    { id: 'b', event: bare },
    { id: 'a', event: full },
  ]);
  await auditOutbox.remove(['unknown', 'b']);
  expect(await auditOutbox.oldest(1)).toMatchObject([{ id: 'a' }]);
  close();
});
