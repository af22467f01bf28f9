// Starts a test server with the demo lab, and logs in two people. One is a company administrator. The other manages only staff,
// roles and computers.
import { DEMO_PASSWORD, demoSetup } from '../src/demo/index.ts';
import { startLabServer } from '../src/index.ts';
import { type Administrator, openDesk } from './administrator.ts';

export async function openOffice() {
  const server = await startLabServer({ file: null, setup: demoSetup });
  const desk = await openDesk(server, 'Office', 'R1');
  const anjali = await desk.as('anjali');

  /** Logs a person in for the first time, with the password that they were given, and sets a new one. */
  async function firstLogin(username: string, currentPassword: string): Promise<Administrator> {
    const { body } = await desk.ask('', 'POST', '/auth/login', { username, password: currentPassword });
    const { changeToken } = body as { changeToken: string };
    if ((await desk.ask(changeToken, 'GET', '/staff')).status !== 401)
      throw new Error('A change token opened more than a new password');
    await desk.ask(changeToken, 'POST', '/auth/password', { currentPassword, newPassword: DEMO_PASSWORD });
    return desk.as(username);
  }
  async function letIn(username: string, staffId: string): Promise<Administrator> {
    await anjali.createLogin(staffId, { username, password: 'first-password' });
    return firstLogin(username, 'first-password');
  }

  const permissions = ['lab-computers.manage', 'staff-roles.manage', 'staff.manage'];
  const { id: keeperRole } = await anjali.createRole({ name: 'Keeper', permissions });
  const { id: nilaId } = await anjali.createStaff({ name: 'Nila', staffRoleIds: [keeperRole] });
  const nila = await letIn('nila', nilaId);
  return { server, desk, anjali, nila, nilaId, keeperRole, letIn, firstLogin };
}

export type Office = Awaited<ReturnType<typeof openOffice>>;
