/*
 * Checks how the audit log is split into pages, what a reader without certain permissions gets to
 * see, and which fields a change records. The functions under test take their data as arguments,
 * so the entries are built in memory and no lab is needed. Their record type comes from
 * `targetTypeOf`, on which both the filter and the withholding of values depend.
 */
import { auditQuerySchema } from '@orvane/contracts';
import { expect, test } from 'vitest';
import { auditPage, findChangedFields, targetTypeOf } from './audit.ts';

const entry = (place: number, action: string, after: object | null = null) => ({
  id: String(place),
  action,
  actorId: null,
  actorName: null,
  labComputerId: null,
  labComputerName: null,
  targetType: targetTypeOf(action),
  targetId: 'x',
  before: null,
  after,
  valuesWithheld: false,
  reason: null,
  occurredAt: '2026-11-08T09:00:00Z',
  receivedAt: '2026-11-08T09:00:00Z',
});

test('the last page of matching entries has no cursor to another page', () => {
  const audit = ['tag.saved', 'staff.created', 'staff.updated', 'tag.saved', 'staff.updated'].map((action, place) =>
    entry(place, action),
  );
  const query = auditQuerySchema.parse({ targetType: 'staff', limit: 2 });
  const first = auditPage(audit, query, []);
  // Reading starts at the newest entry, so 4 and 2 fill the page and 3 is skipped as a tag. Entry
  // 1 also matches but no longer fits, which makes the cursor '2'. The second page starts there
  // and ends without a cursor, although the older tag entry 0 remains.
  expect(first.entries.map(({ id }) => id)).toEqual(['4', '2']);
  const second = auditPage(audit, { ...query, cursor: first.nextCursor ?? '' }, []);
  expect([second.entries.map(({ id }) => id), second.nextCursor]).toEqual([['1'], null]);
});

test.each([
  ['conflict.discarded', { name: 'Asha' }, ['audit-log.view'], null],
  ['conflict.discarded', { name: 'Asha' }, ['patients.read'], { name: 'Asha' }],
  ['test-source-rate.added', { costPaise: 5 }, ['audit-log.view'], null],
  ['test-source-rate.added', { costPaise: 5 }, ['lab-settings.manage'], { costPaise: 5 }],
  ['equipment.saved', { name: 'Fridge', purchasePricePaise: 5 }, ['audit-log.view'], { name: 'Fridge' }],
])('%s with %j for a reader with %j shows %j', (action, after, permissions, shown) => {
  const { entries } = auditPage([entry(0, action, after)], auditQuerySchema.parse({}), permissions);
  expect(entries).toMatchObject([{ after: shown, valuesWithheld: shown === null }]);
});

test('a change lists only the fields that differ, and a new record lists all its fields', () => {
  // `roles` is left out because its two arrays have equal contents, and the removed field `gone`
  // becomes null.
  expect(findChangedFields({ name: 'A', roles: ['x'], gone: 1 }, { name: 'B', roles: ['x'] })).toEqual({
    before: { name: 'A', gone: 1 },
    after: { name: 'B', gone: null },
  });
  expect(findChangedFields(null, { name: 'A' })).toEqual({ before: null, after: { name: 'A' } });
});
