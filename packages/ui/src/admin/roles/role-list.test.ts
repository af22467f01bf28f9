/*
 * Checks which roles a view lists and in what order, and the short texts that describe a role's
 * people and limits. One deactivated and one active person supply the holders for the views.
 */
import { expect, test } from 'vitest';
import { PEOPLE, ROLES, staffMember } from '../../../page/made-up-staff.ts';
import {
  EVERY_ROLE,
  filterAndSortRoles,
  groupStaffNamesByRole,
  limitsText,
  listUpToThreeNames,
  type RolesView,
  rowDetail,
} from './role-list.ts';

/**
 * The cast promises that these roles exist, which indexing an array doesn't. The names rely on the
 * order of ROLES.
 */
const [BENCH, DESK, MANAGER] = ROLES as [(typeof ROLES)[0], (typeof ROLES)[0], (typeof ROLES)[0]];
/**
 * Has neither permissions, limits nor holders, so it covers the empty case of each text.
 */
const EMPTY = { id: 'empty', name: 'Trainee', permissions: [] };
const GONE = staffMember(1, 'Gone', { staffRoleIds: [DESK.id], deactivatedAt: '2026-11-08T04:30:00.000Z' });
const ANJALI = staffMember(2, 'Anjali', { staffRoleIds: [DESK.id, MANAGER.id] });

// By people, Front desk has two, Lab manager one, and the others none; that tie is settled by
// name.
test.each<[Partial<RolesView>, string[]]>([
  [{}, ['Bench', 'Front desk', 'Lab manager', 'Trainee']],
  // "Front desk" counts as used because of a deactivated person too, so that it can't be removed yet.
  [{ show: 'in-use' }, ['Front desk', 'Lab manager']],
  [{ show: 'not-in-use' }, ['Bench', 'Trainee']],
  [{ order: 'people' }, ['Front desk', 'Lab manager', 'Bench', 'Trainee']],
  [{ order: 'permissions' }, ['Lab manager', 'Front desk', 'Bench', 'Trainee']],
  [{ words: ' Desk see patients' }, ['Front desk']],
  [{ words: 'no permissions' }, ['Trainee']],
])('the view %j lists the roles %j', (change, names) => {
  // Passed in out of name order, so that a missing sort would fail the first case.
  const listed = filterAndSortRoles([MANAGER, EMPTY, DESK, BENCH], groupStaffNamesByRole([GONE, ANJALI]), {
    ...EVERY_ROLE,
    ...change,
  });
  expect(listed.map(({ name }) => name)).toEqual(names);
});

test('the texts of a role show its people and limits, and leave out what is unknown', () => {
  const holders = groupStaffNamesByRole(PEOPLE);
  // Null holders drop the people part, while a known lack of holders reads "Nobody".
  expect([rowDetail(MANAGER, holders), rowDetail(EMPTY, holders), rowDetail(EMPTY, null)]).toEqual([
    '1 person · 10 permissions',
    'Nobody · 0 permissions',
    '0 permissions',
  ]);
  expect([limitsText(DESK), limitsText(MANAGER), limitsText(EMPTY)]).toEqual([
    'Discount limit: 10% · Refund limit: ₹500',
    'Discount limit: 100% · Refund limit: No limit',
    null,
  ]);
  expect([listUpToThreeNames([]), listUpToThreeNames(['A', 'B', 'C']), listUpToThreeNames(['A', 'B', 'C', 'D', 'E'])]).toEqual([
    'Nobody',
    'A, B, C',
    'A, B, C +2',
  ]);
});
