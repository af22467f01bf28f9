/*
 * Runs the routes for staff, roles, computers and the company against a lab server, and checks the
 * answers, the refusal codes and the stored state. Each test starts from a newly opened office
 * with a desk and two main users: nila, who manages staff with limited permissions, and anjali, a
 * company administrator. Most tests let anjali prepare something that nila may not do, check that
 * nila is refused, and then remove the obstacle to show that it alone caused the refusal. Some
 * tests use raw requests or read and change the lab directly, where the user clients don't reach
 * far enough.
 */
import { directorySchema } from '@orvane/contracts';
import { ALL_PERMISSIONS } from '@orvane/domain';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openDesk } from '../../test/administrator.ts';
import { type Office, openOffice } from '../../test/office.ts';
import { DEMO_PASSWORD, demoId } from '../demo/index.ts';

const REASON = 'As agreed with the pathologist';
const id = (username: string) => demoId('staff', username);
const role = (key: string) => demoId('role', key);

/**
 * Replaced before each test, so roles, logins and computers that one test changes don't reach the
 * next.
 */
let office: Office;
beforeEach(async () => {
  office = await openOffice();
});
afterEach(() => office.server.close());

test('staff are added, changed and deactivated, and the audit log contains each change', async () => {
  const { server, desk, nila, keeperRole, letIn, firstLogin } = office;
  const created = await nila.createStaff({ name: 'Asha', title: 'Trainee', staffRoleIds: [] });
  // The title isn't sent and stays "Trainee", because an omitted field keeps its value. The
  // username is null until a login is created.
  expect(await nila.updateStaff(created.id, { name: 'Asha K', staffRoleIds: [keeperRole] })).toMatchObject({
    name: 'Asha K',
    title: 'Trainee',
    staffRoleIds: [keeperRole],
    username: null,
    worksAtOtherLabs: false,
  });
  // This creates the login and also replaces its first password, which is why the audit log below
  // has two entries for it.
  const asha = await letIn('asha', created.id);
  // The list is sorted by name. Anjali isn't in it, because company administrators don't count as
  // staff of the lab.
  expect((await asha.listStaff()).map(({ name }) => name)).toEqual([
    'Asha K',
    'Dr Rekha Thenmala',
    'Dr Tobin Arackal',
    'Faiz Kunnath',
    'Jomon Elavan',
    'Lekha Poovathur',
    'Meera Chirakkal',
    'Nila',
    'Suresh Vettath',
  ]);

  const { temporaryPassword } = await nila.resetPassword(created.id, REASON);
  // The reset ended the sessions of Asha, so the client that worked a moment ago must log in
  // again.
  await expect(asha.listStaff()).rejects.toMatchObject({ code: 'NEEDS_ONLINE_LOGIN' });
  const again = await firstLogin('asha', temporaryPassword);
  await nila.deactivateStaff(created.id, REASON);
  await expect(again.listStaff()).rejects.toMatchObject({ code: 'NEEDS_ONLINE_LOGIN' });
  // Reactivating doesn't bring the ended session back, so Asha logs in anew. Her role was kept
  // while she was deactivated, so she can still list the roles.
  await nila.reactivateStaff(created.id, REASON);
  expect(await (await desk.as('asha')).listStaffRoles()).toHaveLength(7);

  const history = server.lab.audit.filter(({ targetId }) => targetId === created.id);
  // The entries are in the order of the changes. An update lists only the fields that differ, so
  // the unchanged title is missing from it. Passwords don't appear in the entries, only the fact
  // that they were set.
  expect(history.map(({ action, before, after, reason }) => [action, before, after, reason])).toEqual([
    ['staff.created', null, { name: 'Asha', title: 'Trainee', staffRoleIds: [] }, null],
    ['staff.updated', { name: 'Asha', staffRoleIds: [] }, { name: 'Asha K', staffRoleIds: [keeperRole] }, null],
    ['staff-login.created', null, { username: 'asha' }, null],
    ['staff-login.required-password-changed', null, null, null],
    ['staff.password-reset', null, null, REASON],
    ['staff-login.required-password-changed', null, null, null],
    ['staff.deactivated', null, null, REASON],
    ['staff.reactivated', null, null, REASON],
  ]);
});

test('staff managers cannot take over the login of a person with more permissions', async () => {
  const { anjali, nila, keeperRole } = office;
  const manager = await anjali.createStaff({ name: 'Asha', staffRoleIds: [role('manager')] });
  const asha = { username: 'asha', password: 'first-password' };
  const refused = { code: 'CANNOT_GRANT_PERMISSION' };
  // The manager role has permissions that nila lacks. If she could choose the password, she could
  // log in with them.
  await expect(nila.createLogin(manager.id, asha)).rejects.toMatchObject(refused);
  // Asha needs a login before the next check, because a reset without one is refused with NO_LOGIN
  // before the roles are compared.
  await anjali.createLogin(manager.id, asha);
  await expect(nila.resetPassword(manager.id, REASON)).rejects.toMatchObject(refused);
  // With a role that nila may give, the same reset succeeds. The refusal therefore depends on the
  // roles of the person, not on who created the login.
  await anjali.updateStaff(manager.id, { staffRoleIds: [keeperRole] });
  expect(await nila.resetPassword(manager.id, REASON)).toMatchObject({ temporaryPassword: expect.any(String) });
});

test('nobody can give a role with higher limits than their own, or take over a login that has them', async () => {
  const { anjali, nila } = office;
  // The role has no permissions, so only its limits can cause the refusals below.
  const { id: roleId } = await anjali.createRole({ name: 'Helper', permissions: [] });
  const helper = await anjali.createStaff({ name: 'Asha', staffRoleIds: [roleId] });
  const staffRoleIds = [roleId];
  const login = { username: 'asha', password: 'first-password' };
  // Each row raises one limit by as little as possible and leaves the other at 0, so each limit is
  // tested alone. A refund limit of null counts as higher than an amount, not as zero.
  for (const limits of [
    { discountLimitBp: 1, refundLimitPaise: 0 },
    { discountLimitBp: 0, refundLimitPaise: null },
  ]) {
    await anjali.setStaffRoleLimits(roleId, limits);
    // These are functions, so that each request is sent only when its turn comes, after the limits
    // of this round are set.
    for (const request of [
      () => nila.createStaff({ name: 'Vinod', staffRoleIds }),
      () => nila.updateStaff(id('meera'), { staffRoleIds }),
      () => nila.createLogin(helper.id, login),
    ]) {
      await expect(request()).rejects.toMatchObject({ code: 'CANNOT_GRANT_LIMIT' });
    }
  }
  // With both limits back at 0, the same login is accepted. This also shows that the refused
  // attempts left no login behind, which would have caused LOGIN_EXISTS.
  await anjali.setStaffRoleLimits(roleId, { discountLimitBp: 0, refundLimitPaise: 0 });
  expect(await nila.createLogin(helper.id, login)).toMatchObject({ username: 'asha' });
});

test('nobody can give the permission that activates a higher limit than their own', async () => {
  const { anjali, nila, keeperRole } = office;
  const rights = ['patient-invoices.manage', 'patient-payments.manage'] as const;
  // Nila gets both permissions herself, so the refusals below can only come from the limits. The
  // list replaces the old permissions, so those for managing staff and roles are sent again.
  await anjali.updateStaffRole(keeperRole, { permissions: ['staff.manage', 'staff-roles.manage', ...rights] });
  // A role without permissions can hold a limit that has no effect yet. The test is about what
  // puts such a limit into effect.
  const roleOf = async (name: string) => (await anjali.createRole({ name, permissions: [] })).id;
  const [discounts, refunds, plain] = [await roleOf('Discounts'), await roleOf('Refunds'), await roleOf('Plain')];
  await anjali.setStaffRoleLimits(discounts, { discountLimitBp: 1, refundLimitPaise: 0 });
  await anjali.setStaffRoleLimits(refunds, { discountLimitBp: 0, refundLimitPaise: null });
  const { id: billing } = await anjali.createRole({ name: 'Billing', permissions: [...rights] });
  const asha = await anjali.createStaff({ name: 'Asha', staffRoleIds: [refunds, plain] });
  // The first two requests add the matching permission to the role that has the limit. The last
  // one gives Asha a third role whose own limits are 0, so it is refused only because all of her
  // roles are looked at together.
  for (const request of [
    () => nila.updateStaffRole(discounts, { permissions: [rights[0]] }),
    () => nila.updateStaffRole(refunds, { permissions: [rights[1]] }),
    // Asha has the limit from one role, and would get the permission from the other.
    () => nila.updateStaffRole(plain, { permissions: [rights[1]] }),
    () => nila.updateStaff(asha.id, { staffRoleIds: [refunds, plain, billing] }),
  ]) {
    await expect(request()).rejects.toMatchObject({ code: 'CANNOT_GRANT_LIMIT' });
  }
  // The refund limit of this role stays without effect, because the added permission belongs to
  // discounts, and its discount limit is 0. A high limit alone doesn't block a change.
  expect(await nila.updateStaffRole(refunds, { permissions: [rights[0]] })).toMatchObject({ permissions: [rights[0]] });
});

test('roles are created, changed, limited and deleted', async () => {
  const { anjali, nila } = office;
  const { id: roleId } = await anjali.createRole({ name: 'Helper', permissions: ['patients.read'] });
  const changed = await anjali.updateStaffRole(roleId, { permissions: ['patients.read', 'patients.write'] });
  // The name wasn't sent and stays the same. A new role starts with both limits at 0.
  expect(changed).toMatchObject({ name: 'Helper', discountLimitBp: 0, refundLimitPaise: 0 });
  const limits = { discountLimitBp: 2500, refundLimitPaise: null };
  expect(await anjali.setStaffRoleLimits(roleId, limits)).toEqual({ staffRoleId: roleId, ...limits });
  // Read by another user, so this checks what was stored and not only the answer to the change.
  expect((await nila.listStaffRoles()).find(one => one.id === roleId)).toMatchObject(limits);
  await anjali.deleteStaffRole(roleId);
  expect((await nila.listStaffRoles()).some(one => one.id === roleId)).toBe(false);
});

test('a computer is activated with a code, gets its invoice code, and is blocked, unblocked and retired', async () => {
  const { desk, nila } = office;
  const { code } = await nila.createLabComputerActivationCode();
  // The token is empty because the new computer has none before it is activated. The code is sent
  // in lower case to check that case doesn't matter.
  const enrolled = await desk.ask('', 'POST', '/lab-computers/activate', { code: code.toLowerCase(), name: 'Counter 2' });
  const { labComputerId } = enrolled.body as { labComputerId: string };
  await nila.setInvoiceCode(labComputerId, 'R2');
  await nila.blockLabComputer(labComputerId, REASON);
  // A function, because the list must be read again after each change.
  const listed = async () => (await nila.listLabComputers()).labComputers.find(({ id }) => id === labComputerId);
  expect(await listed()).toMatchObject({ name: 'Counter 2', invoiceCode: 'R2', blockedAt: expect.any(String), retiredAt: null });
  // The computer is unblocked before it is retired, because a retired computer can't be unblocked
  // any more.
  await nila.unblockLabComputer(labComputerId);
  await nila.retireLabComputer(labComputerId);
  expect(await listed()).toMatchObject({ blockedAt: null, retiredAt: expect.any(String) });
  // This is the computer that nila works at, not the one that was just activated.
  expect((await nila.listLabComputers()).ownLabComputerId).toBe(desk.labComputerId);
});

test('a company admin opens a second lab and works there, and others need an invitation', async () => {
  const { server, desk, anjali, nila } = office;
  const { id: second } = await anjali.createLab('Kayal, town branch');
  await anjali.renameLab(second, 'Kayal Town');
  const { labs, companyAdmins } = await anjali.getCompany();
  expect(labs.map(({ name }) => name)).toEqual(['Kayal Diagnostics', 'Kayal Town']);
  // The array must match in length too, so anjali is the only company administrator. The field
  // "you" depends on who asks.
  expect(companyAdmins).toMatchObject([{ staffId: id('anjali'), active: true, you: true }]);

  // A plain token is used here, because the test moves this one login to the second lab and then
  // sends requests there.
  const token = await desk.login('anjali');
  const there = await desk.ask(token, 'POST', '/auth/lab', { labId: second });
  // The acting lab changes, but the other lab id stays that of the first lab. Anjali gets all
  // permissions although nobody gave her a role in the new lab. The list is copied before sorting,
  // so the shared constant keeps its order.
  expect(there.body).toMatchObject({ actingLabId: second, labId: server.lab.id, labs, permissions: [...ALL_PERMISSIONS].sort() });
  expect((await desk.ask(token, 'GET', '/staff')).body).toEqual([]);
  // No roles are sent, so meera joins without any. Seen from the second lab, the first one is her
  // other lab.
  const meera = await desk.ask(token, 'POST', '/staff/lab-memberships', { username: 'meera' });
  expect(meera.body).toMatchObject({ id: id('meera'), staffRoleIds: [], worksAtOtherLabs: true });

  const pick = async (username: string) =>
    (await desk.ask(await desk.login(username), 'POST', '/auth/lab', { labId: second })).status;
  // Both log in at the same desk, but only meera is a member of the second lab.
  expect([await pick('meera'), await pick('suresh')]).toEqual([200, 403]);
  // Deactivating would also lock meera out of the second lab, so nila may only remove her from
  // this one.
  await expect(nila.deactivateStaff(id('meera'), REASON)).rejects.toMatchObject({ code: 'STAFF_WORKS_AT_OTHER_LABS' });
  await nila.removeStaffFromLab(id('meera'));
  await expect(desk.login('meera')).rejects.toThrow();
  // The directory is read with the token of the computer, not of a person. It still lists meera,
  // as deactivated and without permissions, although she is still active in the second lab.
  const { staff } = directorySchema.parse((await desk.ask(desk.labComputerToken, 'GET', '/sync/directory')).body);
  expect(staff.find(({ name }) => name === 'Meera Chirakkal')).toMatchObject({
    deactivatedAt: expect.any(String),
    permissions: [],
  });
  expect((await nila.addStaffToLab({ username: 'meera', staffRoleIds: [] })).worksAtOtherLabs).toBe(true);
});

test('company admins are added, get a new password, and are deactivated', async () => {
  const { desk, anjali, firstLogin } = office;
  const { temporaryPassword } = await anjali.addCompanyAdmin({ name: 'Vinod', username: 'vinod' });
  const vinod = await firstLogin('vinod', temporaryPassword);
  const { companyAdmins } = await vinod.getCompany();
  // The id must be read before the reset, which ends the session used here.
  const staffId = companyAdmins.find(({ you }) => you)?.staffId ?? '';
  const reset = await anjali.resetCompanyAdminPassword(staffId, REASON);
  await expect(vinod.getCompany()).rejects.toMatchObject({ code: 'NEEDS_ONLINE_LOGIN' });
  await firstLogin('vinod', reset.temporaryPassword);
  await anjali.setCompanyAdminActive(staffId, false, REASON);
  await expect(desk.as('vinod')).rejects.toThrow();
  await anjali.setCompanyAdminActive(staffId, true, '');
  await desk.as('vinod');
});

test('a limit may be lowered even if it stays above the limits of the user who changes it', async () => {
  const { nila } = office;
  // The new limits are compared with the current ones of the role, not only with those of nila.
  // She may therefore set them here, although a discount limit of 1 on a role she gives is already
  // too high for her.
  const limits = { discountLimitBp: 500, refundLimitPaise: 10_000 };
  expect(await nila.setStaffRoleLimits(role('counter'), limits)).toMatchObject(limits);
});

test('the last person who manages the staff cannot be removed', async () => {
  const { server, anjali, nilaId, keeperRole } = office;
  // The new list replaces the whole list of people, so everyone else is passed on unchanged.
  const { people } = server.lab.company;
  // Anjali's roles would let her manage the staff too, so they are removed first.
  server.lab.change({ people: people.map(one => (one.companyAdmin ? { ...one, worksAt: [] } : one)) });
  // Anjali sends these, because nila would be refused earlier for changing her own access. They
  // cover three ways to lose the last manager: the person is deactivated, loses the role, or the
  // role loses its permissions.
  for (const request of [
    () => anjali.deactivateStaff(nilaId, REASON),
    () => anjali.updateStaff(nilaId, { staffRoleIds: [] }),
    () => anjali.updateStaffRole(keeperRole, { permissions: [] }),
  ]) {
    await expect(request()).rejects.toMatchObject({ code: 'LAST_ADMIN' });
  }
});

test('retired computers and taken invoice codes are refused', async () => {
  const { server, nila } = office;
  const other = await openDesk(server, 'Counter 2', 'R2');
  await expect(nila.setInvoiceCode(other.labComputerId, 'R1')).rejects.toMatchObject({ code: 'INVOICE_CODE_TAKEN' });
  await nila.retireLabComputer(other.labComputerId);
  // A second retirement is refused instead of ignored, so the first time of retirement stays.
  await expect(nila.retireLabComputer(other.labComputerId)).rejects.toMatchObject({ code: 'ALREADY_RETIRED' });
  await expect(nila.unblockLabComputer(other.labComputerId)).rejects.toMatchObject({ code: 'LAB_COMPUTER_RETIRED' });
  await expect(other.as('meera')).rejects.toThrow();
});

test('a computer below the minimum version of the lab must update, and its version is saved', async () => {
  const { server, desk } = office;
  server.lab.set('minAppVersion', '2.4.0');
  // Sends the login directly, so that each call can state its own app version.
  const ask = (appVersion: string) =>
    fetch(`${server.url}/auth/login`, {
      method: 'POST',
      headers: { 'x-lab-computer-token': desk.labComputerToken, 'orvane-app-version': appVersion },
      body: JSON.stringify({ username: 'meera', password: DEMO_PASSWORD }),
    });
  const refused = await ask('2.3.9');
  expect([refused.status, await refused.json()]).toEqual([426, { code: 'UPGRADE_REQUIRED', minimumAppVersion: '2.4.0' }]);
  // The version is saved even though the login was refused.
  expect(server.lab.seen(desk.labComputerId).appVersion).toBe('2.3.9');
  // The parts are compared as numbers: 10 is more than 4. Compared as text, "2.10.0" would come
  // before "2.4.0" and be refused.
  expect((await ask('2.10.0')).status).toBe(200);
});
