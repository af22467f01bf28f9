/*
 * Sends requests that the server must refuse, and checks that each one fails with the expected
 * code and leaves the lab's data as it was. The table pairs a code with a function that makes one
 * request through a client of the opened office. A single test body runs all rows against that
 * office, and compares the people, roles, computers and length of the audit log before and after.
 * A request that succeeds by mistake fails its own row, and could also disturb later ones.
 */
import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Office, openOffice } from '../../test/office.ts';
import { DEMO_PASSWORD, demoId } from '../demo/index.ts';

const REASON = 'As agreed with the pathologist';
const id = (username: string) => demoId('staff', username);
const role = (key: string) => demoId('role', key);

// All tests share one lab, since refused requests don't change it.
let office: Office;
beforeAll(async () => {
  office = await openOffice();
});
afterAll(() => office.server.close());

// Each row takes the office as an argument, because the table is built before `beforeAll` has run,
// while `office` is still undefined. The `discountLimitBp` of 1001 is refused only while both the
// caller's own limit and the role's earlier one are lower.
test.each<[string, (office: Office) => Promise<unknown>]>([
  ['FORBIDDEN', async ({ desk }) => (await desk.as('meera')).listStaff()],
  ['NOT_COMPANY_ADMIN', ({ nila }) => nila.getCompany()],
  // A company administrator isn't on the lab's staff, so nobody there may reset their password.
  ['NOT_FOUND', ({ nila }) => nila.resetPassword(id('anjali'), REASON)],
  ['NOT_FOUND', ({ nila }) => nila.createStaff({ name: 'Asha', staffRoleIds: [randomUUID()] })],
  ['CANNOT_GRANT_PERMISSION', ({ nila }) => nila.createStaff({ name: 'Asha', staffRoleIds: [role('manager')] })],
  ['CANNOT_GRANT_PERMISSION', ({ nila }) => nila.updateStaff(id('meera'), { staffRoleIds: [role('counter'), role('office')] })],
  ['CANNOT_GRANT_PERMISSION', ({ nila }) => nila.updateStaffRole(role('counter'), { permissions: ['audit-log.view'] })],
  ['CANNOT_CHANGE_OWN_ACCESS', ({ nila, nilaId }) => nila.updateStaff(nilaId, { staffRoleIds: [] })],
  ['CANNOT_CHANGE_OWN_ACCESS', ({ nila, nilaId }) => nila.deactivateStaff(nilaId, REASON)],
  ['CANNOT_CHANGE_OWN_ACCESS', ({ nila, nilaId }) => nila.resetPassword(nilaId, REASON)],
  ['CANNOT_CHANGE_OWN_ACCESS', ({ nila, keeperRole }) => nila.updateStaffRole(keeperRole, { permissions: ['staff.manage'] })],
  [
    'CANNOT_CHANGE_OWN_ACCESS',
    ({ nila, keeperRole }) => nila.setStaffRoleLimits(keeperRole, { discountLimitBp: 0, refundLimitPaise: 0 }),
  ],
  ['CANNOT_CHANGE_OWN_ACCESS', ({ nila, keeperRole }) => nila.deleteStaffRole(keeperRole)],
  ['CANNOT_GRANT_LIMIT', ({ nila }) => nila.setStaffRoleLimits(role('counter'), { discountLimitBp: 1001, refundLimitPaise: 0 })],
  ['STAFF_ROLE_NAME_TAKEN', ({ nila }) => nila.createRole({ name: 'front DESK', permissions: [] })],
  ['STAFF_ROLE_IN_USE', ({ nila }) => nila.deleteStaffRole(role('counter'))],
  ['USERNAME_TAKEN', ({ anjali }) => anjali.addCompanyAdmin({ name: 'Meera', username: 'meera' })],
  ['LOGIN_EXISTS', ({ nila }) => nila.createLogin(id('meera'), { username: 'meera2', password: DEMO_PASSWORD })],
  ['STAFF_NOT_FOUND', ({ nila }) => nila.addStaffToLab({ username: 'nobody', staffRoleIds: [] })],
  ['ALREADY_A_MEMBER', ({ nila }) => nila.addStaffToLab({ username: 'meera', staffRoleIds: [] })],
  ['STAFF_ONLY_WORKS_HERE', ({ nila }) => nila.removeStaffFromLab(id('meera'))],
  ['OWN_ACCESS', ({ anjali }) => anjali.setCompanyAdminActive(id('anjali'), false, REASON)],
  ['INVALID_INVOICE_CODE', ({ desk, nila }) => nila.setInvoiceCode(desk.labComputerId, 'r1')],
])('%s', async (code, request) => {
  const { lab } = office.server;
  // The lists are held by reference, not copied, so a change is noticed only if it puts a new
  // array in place of the old one. For the audit log the number itself is kept, so an entry added
  // in place is noticed too.
  const before = [lab.company.people, lab.setup.roles, lab.setup.computers, lab.audit.length];
  await expect(request(office)).rejects.toMatchObject({ code });
  expect([lab.company.people, lab.setup.roles, lab.setup.computers, lab.audit.length]).toEqual(before);
});
