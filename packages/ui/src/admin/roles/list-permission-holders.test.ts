/*
 * Checks how permissions are matched with the roles that include them and the active staff who
 * hold those roles, and how a search narrows the result. The made-up roles and people feed the
 * searches, and the label table is held against the domain's own list of permissions.
 */
import { ALL_PERMISSIONS } from '@orvane/domain';
import { expect, test } from 'vitest';
import { idOf } from '../../../page/made-up-lab.ts';
import { PEOPLE, ROLES, staffMember } from '../../../page/made-up-staff.ts';
import { listPermissionHolders } from './list-permission-holders.ts';
import { LABELS, permissionLabel } from './permission-groups.ts';

/**
 * Drops the group titles, so that a test can compare or count the permission lines alone. The
 * default applies only when the argument is left out: an explicit null reaches the code as staff
 * the user may not see.
 */
const lines = (words: string, staff: typeof PEOPLE | null = PEOPLE) =>
  listPermissionHolders({ roles: ROLES, staff }, words).flatMap(group => group.lines);

test('every permission has a text, and an unknown permission is shown by its key', () => {
  // Both sides are sorted copies, so the order of the groups doesn't matter. A permission added to
  // the domain without a label fails here.
  expect([...LABELS.keys()].sort()).toEqual([...ALL_PERMISSIONS].sort());
  expect([permissionLabel('patients.read'), permissionLabel('robots.steer')]).toEqual(['See patients', 'robots.steer']);
});

test('a person who has a permission through two roles is listed once, and a deactivated person isn’t listed', () => {
  const twice = staffMember(1, 'Bindu', { staffRoleIds: [idOf(102), idOf(103)] });
  const gone = staffMember(2, 'Asha', { staffRoleIds: [idOf(103)], deactivatedAt: '2026-11-08T04:30:00.000Z' });
  expect(lines('patients.read', [twice, gone])).toMatchObject([{ roles: ['Front desk', 'Lab manager'], people: ['Bindu'] }]);
  // An empty list says that no active person holds the role. Null, as below, says that the staff
  // are unknown.
  expect(lines('staff.manage', [gone])).toMatchObject([{ roles: ['Lab manager'], people: [] }]);
  expect(lines('patients.read', null)).toMatchObject([{ people: null }]);
});

test.each([
  ['  ', ALL_PERMISSIONS.length],
  // The search looks at the text and key of each permission, and at the names of its roles and people.
  ['STAFF', 2],
  ['meera chirakkal', 5],
  ['sample collection at', 1],
  ['nobody of that name', 0],
])('searching for %j finds %i permissions', (words, number) => {
  expect(lines(words)).toHaveLength(number);
});
