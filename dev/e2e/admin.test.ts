// Tests a lab administrator's work in the real window: staff, permissions, computers and the audit log.
import { beforeAll, expect, it, onTestFinished } from 'vitest';
import { startLabComputerBackEnd } from '../../src/main/ipc/test/back-end.ts';
import { demoId } from '../lab-server/src/demo/index.ts';
import { openDesk } from '../lab-server/test/administrator.ts';
import { type AtWork, ask, logIn, logOut, openAtWork } from './at-work.ts';

/**
 * Drives one real window and one lab server, which all tests in this file share, so their order
 * matters. The first test ends with Anjali logged in again, and the next three work in her
 * session; the last one logs her out. The audit log also grows from test to test, and the third
 * test looks for entries that the first two caused. Changes are made in the window or through a
 * second desk, then checked in the window, in the server's data or by a request from another
 * computer.
 */
const FIRST_PASSWORD = 'first-login-of-asha';
const OWN_PASSWORD = 'asha-chose-this-one';

let work: AtWork;
beforeAll(async () => {
  work = await openAtWork('anjali');
});

/**
 * Needs a logged-in user who has the Setup button. Playwright matches names by part of the text
 * unless `exact` is set, so the screen name is matched exactly to keep similar names apart.
 */
async function openScreen(section: string, name: string) {
  const { page } = work;
  await page.getByRole('button', { name: 'Setup', exact: true }).click();
  await page.getByRole('navigation', { name: 'Sections' }).getByRole('button', { name: section }).click();
  await page.getByRole('navigation', { name: 'Screens' }).getByRole('button', { name, exact: true }).click();
}

/**
 * Turns the whole log into text, so a search finds a password or code in whatever field it might
 * have ended up. It reads the server's data directly, not what the screen shows.
 */
const audit = () => JSON.stringify(work.server.lab.audit);

it('lets a new staff member log in and choose their own password', async () => {
  const { page } = work;
  await openScreen('Staff', 'Staff');
  await page.getByRole('button', { name: 'New staff member' }).click();
  // Types into whatever has the focus, so this step also checks that the new form puts the cursor
  // in its first field.
  await page.keyboard.type('Asha Pillai');
  await page.getByRole('checkbox', { name: 'Front desk' }).click();
  // The click on the checkbox moved the focus away, so Enter is pressed in the name field to send
  // the form.
  await page.getByLabel('Name', { exact: true }).press('Enter');
  await page.getByRole('button', { name: 'Asha Pillai', exact: true }).click();
  await page.getByRole('button', { name: 'Give a login' }).click();
  await page.keyboard.type('asha');
  await page.getByLabel('First password').fill(FIRST_PASSWORD);
  await page.keyboard.press('Enter');
  // The login must exist before Anjali logs out, or the next login could come too early.
  await page.getByText('Logs in as asha').waitFor();
  await logOut(page, 'Anjali Varkala');

  await logIn(page, 'asha', FIRST_PASSWORD);
  await page.getByLabel('New password', { exact: true }).fill(OWN_PASSWORD);
  await page.getByLabel('New password again').fill(OWN_PASSWORD);
  await page.keyboard.press('Enter');
  await page.getByText('Log in again with your new password.').waitFor();
  await logIn(page, 'asha', OWN_PASSWORD);
  await page.getByRole('button', { name: 'Asha Pillai', exact: true }).waitFor();
  // `count` doesn't wait, so the line above first waits for Asha's name. Without it, the count
  // could be 0 simply because the page wasn't ready.
  expect(await page.getByRole('button', { name: 'Setup', exact: true }).count()).toBe(0);

  await logOut(page, 'Asha Pillai');
  await logIn(page, 'anjali');
  await page.getByRole('button', { name: 'Anjali Varkala', exact: true }).waitFor();
  // Finding the entry first proves that the log recorded this work. Otherwise the check for the
  // passwords would also pass on an empty log.
  expect(audit()).toContain('staff-login.created');
  for (const secret of [FIRST_PASSWORD, OWN_PASSWORD]) expect(audit()).not.toContain(secret);
});

it('gives and removes a permission, which takes effect from the next request on', async () => {
  const { page, server } = work;
  const desk = await openDesk(server, 'Second desk', 'R2');
  // Meera's requests come from another desk, so the answers show what the server allows her and
  // not what the window hides.
  const meera = await desk.as('meera');
  await openScreen('Staff', 'Roles');
  await page.getByRole('list', { name: 'Roles' }).getByRole('button', { name: 'Front desk', exact: true }).click();
  const box = page.getByRole('checkbox', { name: 'Manage computers' });
  const save = page.getByRole('button', { name: 'Save', exact: true });

  // Shows that the permission is missing at the start, so the later success must come from the
  // change.
  await expect(meera.listLabComputers()).rejects.toMatchObject({ code: 'FORBIDDEN' });
  await box.check();
  await save.click();
  // The button is disabled again once the change is saved, so the box isn't cleared while the
  // first save is still running.
  await expect.poll(() => save.isDisabled()).toBe(true);
  await expect.poll(async () => (await meera.listLabComputers()).labComputers.length).toBeGreaterThan(1);
  await box.uncheck();
  await save.click();
  // Turns a refusal into its code and a success into null, so that `expect.poll` can compare the
  // answer and ask again until the removal has taken effect.
  const refused = () =>
    meera.listLabComputers().then(
      () => null,
      error => error.code,
    );
  await expect.poll(refused).toBe('FORBIDDEN');
});

it('activates a new computer with a code that is shown once, and lists every step in the audit log', async () => {
  const { page, server } = work;
  await openScreen('This lab', 'Computers');
  await page.getByRole('button', { name: 'Add computer' }).click();
  await page.keyboard.press('Enter');
  // The code is read now because it is shown once; the requests below need it after the dialog is
  // closed.
  const code = await page.getByRole('group', { name: 'Activation code' }).innerText();
  // The real window doesn't give pages access to the clipboard, so the program must copy the code in another way.
  await page.getByRole('button', { name: 'Copy code' }).click();
  await page.getByText('Copied').waitFor();
  await page.keyboard.press('Escape');
  const activate = () =>
    fetch(`${server.url}/lab-computers/activate`, { method: 'POST', body: JSON.stringify({ code, name: 'Collection room' }) });
  // The array is evaluated from left to right, so the second request starts after the first has
  // finished. The same code works once and is then refused.
  expect([(await activate()).ok, (await activate()).ok]).toEqual([true, false]);
  expect(audit()).not.toContain(code);

  await openScreen('This lab', 'Audit log');
  const log = page.getByRole('table', { name: 'Audit entries' });
  // The last two entries come from the earlier tests in this file, so this test fails if it is run
  // alone. `first` is needed because an action may be listed more than once, and Playwright
  // refuses to wait on several matches.
  for (const words of ['Activated a computer', 'Made an activation code', 'Changed a role', 'Gave a staff member a login']) {
    await log.getByRole('cell', { name: words }).first().waitFor();
  }
});

it('shows who changed a price last month', async () => {
  const { page, server } = work;
  const { company } = server;
  const { clock } = company;
  const desk = await openDesk(server);
  // Both log in while the clock still shows the present, before it is moved back for Rekha's
  // change.
  const [rekha, anjali] = [await desk.as('rekha'), await desk.as('anjali')];
  const [year = 0, month = 0] = server.lab.today().split('-').map(Number);
  // `Date.UTC` counts months from 0, so `month - 2` is the previous month. In January it is -1,
  // which gives December of the year before: 2026-01-20 leads to 2025-12-15. The middle of the
  // month keeps the date clear of time zone shifts.
  company.clock = () => new Date(Date.UTC(year, month - 2, 15));
  await rekha.applyPrices({ rows: [{ shortCode: 'CBC', pricePaise: 43_000 }] });
  // With the clock restored, the second change falls in the current month. The text expected below
  // names the step from 35,000 to 43,000, so it can't be met by the later price, and CBC must
  // still cost 35,000 when this test starts.
  company.clock = clock;
  await anjali.applyPrices({ rows: [{ shortCode: 'CBC', pricePaise: 45_000 }] });

  await openScreen('This lab', 'Audit log');
  await page.getByRole('button', { name: 'Previous month' }).click();
  const change = page.getByRole('table', { name: 'Audit entries' }).getByRole('row', { name: 'pricePaise' });
  await change.getByText('shortCode: CBC → CBC · pricePaise: 35000 → 43000').waitFor();
  await change.getByRole('button', { name: 'Only Dr Rekha Thenmala' }).waitFor();
});

it('stops a user who loses a permission while working, on every computer after its next sync', async () => {
  const { page, server } = work;
  const other = startLabComputerBackEnd(server);
  // Registered before the first step that can fail, so the second computer is closed even if the
  // test stops halfway.
  onTestFinished(other.close);
  await other.activate();
  await other.login('meera');
  await logOut(page, 'Anjali Varkala');
  await logIn(page, 'meera');
  await page.getByRole('button', { name: 'New invoice' }).click();
  await page.getByRole('searchbox', { name: 'Find or add a patient' }).fill('Ravi Menon');
  // Enter must wait for this message, because until then the search hasn't settled that the
  // patient is new.
  await page.getByText(/^No patient matches “Ravi Menon”/).waitFor();
  await page.keyboard.press('Enter');
  await page.keyboard.type('45');
  await page.keyboard.press('Enter');
  await page.getByRole('heading', { name: /^Ravi Menon/ }).waitFor();
  await page.keyboard.type('cbc');
  await page.keyboard.press('Enter');
  await page.getByRole('cell', { name: 'Complete blood count' }).waitFor();

  // The same search through the window's page and through the second computer's back end. It runs
  // before and after the change, so the refusals below can't come from a search that never worked.
  const findItems = [() => ask(page, 'findItems', 'lipid'), () => other.api.findItems('lipid')];
  for (const find of findItems) expect(await find()).toHaveLength(1);
  const counter = server.lab.setup.roles.find(({ id }) => id === demoId('role', 'counter'));
  // Keeps the role's other permissions, since the update sends the whole list and not just the one
  // to remove.
  const permissions = counter?.permissions.filter(one => one !== 'patient-invoices.manage');
  const anjali = await (await openDesk(server)).as('anjali');
  await anjali.updateStaffRole(demoId('role', 'counter'), { permissions });
  // Both computers are synced by hand, so the test doesn't depend on when they would next do it
  // themselves.
  await ask(page, 'syncNow');
  await other.api.syncNow();
  await page.keyboard.press('Control+Enter');
  for (const find of findItems) await expect(find()).rejects.toThrow('FORBIDDEN');
  // The unsaved invoice stays, so that the manager can give the permission back.
  await page.getByText('You don’t have permission to make invoices.').waitFor();
  expect(await page.getByRole('cell', { name: 'Complete blood count' }).isVisible()).toBe(true);
  // This lab was opened without past days, so an empty list shows that the shortcut made no
  // invoice.
  expect(await ask(page, 'listPatientInvoices', { limit: 1 })).toEqual([]);
});
