// Tests a company's new lab in the real window. Its manager sets it up, and its second computer is activated, lost and blocked.
import { beforeAll, expect, it } from 'vitest';
import { aPatient } from '../../packages/application/test/a-patient.ts';
import { demoId, demoSetup } from '../lab-server/src/demo/index.ts';
import { emptyLab } from '../lab-server/src/empty-lab.ts';
import type { FirstSetup } from '../lab-server/src/index.ts';
import { type Application, startApplication } from './application.ts';
import { type AtWork, ask, logIn, logOut, lookUp, openAtWork } from './at-work.ts';
import { filesHolding } from './files-holding.ts';
import { inMemory } from './in-memory.ts';

/**
 * The last test searches page memory, files and logs for these two passwords. They must therefore
 * stay distinctive: a common word could turn up there by chance and fail the test.
 */
const FIRST_PASSWORD = 'first-login-of-asha';
const OWN_PASSWORD = 'asha-chose-this-one';
const LOGO = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);

/** A new lab with only a manager and the tests of the master catalog. Nothing else is set up. */
function newLab(): FirstSetup {
  // The demo lab is the source, so ids stay the same as there and `demoId` can still find them.
  // The fields after the spread replace those of `emptyLab`, which is why the spread must come
  // first.
  const { lab, people, roles, masterTests, departments, analytes } = demoSetup();
  // One predicate serves both lists, because it accepts the staff id as well as the role id.
  const isManager = ({ id }: { id: string }) => id === demoId('staff', 'anjali') || id === demoId('role', 'manager');
  return {
    ...emptyLab(lab),
    people: people.filter(isManager).map(manager => ({ ...manager, companyAdmin: false })),
    roles: roles.filter(isManager),
    masterTests,
    departments,
    analytes,
  };
}

/**
 * The three tests share this state and must run in order. The first one creates Asha, `code` and
 * `second`, the next one changes her password and blocks her computer, and the last one searches
 * for everything secret that came up on the way.
 */
let work: AtWork;
/** The lab's second computer, which has its own window. */
let second: Application;
/**
 * Kept outside the first test because the last one looks for it among the secrets.
 */
let code: string;
beforeAll(async () => {
  // The person who logs in here must be one that `newLab` keeps, and that is only the manager.
  work = await openAtWork('anjali', { setup: newLab });
});

/**
 * Reads `work` at each call, since it is not set before `beforeAll` has run. Playwright ignores
 * `exact` for a regular expression, so patterns such as `/^CK /` can match the beginning of a
 * longer name.
 */
const button = (name: string | RegExp) => work.page.getByRole('button', { name, exact: true });

/**
 * Starts from Setup each time, so it works from whichever screen the last step ended on. The
 * section's name may be part of a button's name, but the screen's name must match in full.
 */
async function openScreen(section: string, name: string) {
  const { page } = work;
  await button('Setup').click();
  await page.getByRole('navigation', { name: 'Sections' }).getByRole('button', { name: section }).click();
  await page.getByRole('navigation', { name: 'Screens' }).getByRole('button', { name, exact: true }).click();
}

/** Opens the checklist "Getting ready", and waits until the step has this state. */
async function step(title: string, state: string) {
  // Going to the checklist again for each check shows that the state also holds when the screen is
  // opened anew, and not just where the change was made.
  await openScreen('This lab', 'Getting ready');
  // The title may be a part of the item's text, but the state must be the whole text of an
  // element. So "2 computers" is not satisfied by "12 computers".
  const found = work.page.getByRole('region', { name: 'Steps' }).getByRole('listitem').filter({ hasText: title });
  await found.getByText(state, { exact: true }).waitFor();
  return found;
}

/** Opens the screen on which a step of the checklist is done. */
async function begin(title: string, state: string) {
  // Because `step` waits for the state first, each call also proves that the step was still in its
  // initial state before the test did anything for it.
  await (await step(title, state)).getByRole('button', { name: 'Open' }).click();
}

it('leads the manager of a new lab through all steps of the checklist', async () => {
  const { page } = work;
  await begin('The lab’s details for the letterhead', 'Not saved yet');
  await page.getByLabel('Lab name').fill('Kayal Diagnostics');
  await page.keyboard.press('Enter');
  await page.getByText('Settings saved.').waitFor();

  await begin('A logo', 'None yet');
  await page.getByLabel(/^Choose a logo/).setInputFiles({ name: 'logo.png', mimeType: 'image/png', buffer: LOGO });
  await button('Save logo').click();
  await page.getByText('Logo saved.').waitFor();

  await begin('Someone to sign the reports', 'Nobody yet');
  await button('New signatory').click();
  await page.getByLabel('Member of staff').selectOption('Anjali Varkala');
  await page.getByLabel('Qualifications').fill('MSc Biochemistry');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });

  // A locator is evaluated anew at each use, so `taxRate` still finds the item after its state has
  // changed. The line after next relies on this.
  const taxRate = await step('The tax rate', '0%, not yet looked at');
  await taxRate.getByRole('button', { name: 'Done as it is' }).click();
  await taxRate.getByText('No tax: kept at 0%').waitFor();
  await step('The tax rate', 'No tax: kept at 0%');

  // No test has been enabled so far. The one enabled here, with a price of ₹350, is what the steps
  // for ranges and equipment below count as "1 test".
  await begin('Prices looked at', 'Every price set by the lab');
  await button('Add test').click();
  await page.getByRole('searchbox', { name: 'Search the master catalog' }).fill('creatine');
  await button('Enable Creatine kinase, total').click();
  await page.getByRole('textbox', { name: 'Price (₹)' }).fill('350');
  await page.keyboard.press('Enter');
  const testCard = page.getByRole('region', { name: 'Test card' });
  await testCard.getByText('Creatine kinase, total').waitFor();
  await testCard.getByText('Ranges not active').waitFor();
  await step('Someone to sign the reports', '1 signatory');

  await begin('Ranges that mark results H or L', '1 test has missing or inactive ranges');
  await button(/^CK /).click();
  // The rules are saved without a change. Saving them is enough to make the ranges active and
  // complete the step.
  await button('Edit CK rules').click();
  await button('Save rules').click();
  await page.getByText(/^CK rules saved for/).waitFor();
  await step('Ranges that mark results H or L', 'Active for every test with numbers');

  await begin('Tests run on the lab’s own equipment', '1 test runs on the starter Machine 1');
  // Naming the brand is all that turns the starter machine into a named piece of equipment for the
  // checklist.
  await page.getByRole('textbox', { name: 'Brand' }).fill('Vaigai');
  await page.keyboard.press('Enter');
  await page.getByRole('region', { name: 'Equipment card' }).getByText('Vaigai').waitFor();
  await step('Tests run on the lab’s own equipment', 'Every test on a named piece or outlab');

  await begin('The people who work here, with their roles', '1 person with a role');
  await button('New staff member').click();
  // Typed without a click, so the dialog must have put the focus into the name field. The checkbox
  // then takes the focus, which is why Enter is pressed on the name field explicitly.
  await page.keyboard.type('Asha Pillai');
  await page.getByRole('checkbox', { name: 'Lab manager' }).click();
  await page.getByLabel('Name', { exact: true }).press('Enter');
  await button('Asha Pillai').click();
  await button('Give a login').click();
  await page.keyboard.type('asha');
  await page.getByLabel('First password').fill(FIRST_PASSWORD);
  await page.keyboard.press('Enter');
  await page.getByText('Logs in as asha').waitFor();

  await begin('Every counter’s computer', '1 computer');
  await button('Add computer').click();
  // Enter accepts the dialog with nothing filled in. The computer gets its name, "Collection
  // room", on the second computer itself.
  await page.keyboard.press('Enter');
  code = await page.getByRole('group', { name: 'Activation code' }).innerText();
  // This application gets only the server's address. It has no activation yet, so it opens with
  // the activation screen, where Tab leads from the code to the name.
  second = await startApplication({ config: { serverUrl: work.server.url } });
  await second.page.getByLabel('Activation code').fill(code);
  await second.page.keyboard.press('Tab');
  await second.page.keyboard.type('Collection room');
  await second.page.keyboard.press('Enter');
  await second.page.getByRole('heading', { name: 'Log in' }).waitFor();
  await button('Done').click();
  await page
    .getByRole('row', { name: /Collection room/ })
    .getByText('No invoice code')
    .waitFor();

  await step('Every counter’s computer', '2 computers');
  await page.getByRole('heading', { name: 'This lab is ready' }).waitFor();
  await button('Home').click();
  await page.getByText('Needs you').waitFor();
  // The checklist is shown while Home is still loading, and disappears when the response arrives.
  await lookUp(page);
  await page.getByText('Getting this lab ready').waitFor({ state: 'detached' });
});

it('blocks a lost computer, and accepts its unsent data once it is found', async () => {
  const { page } = work;
  const lost = second.page;
  // The first password leads only to the choice of a new one. After that, Asha must log in again,
  // which proves that the new password has taken effect.
  await logIn(lost, 'asha', FIRST_PASSWORD);
  await lost.getByLabel('New password', { exact: true }).fill(OWN_PASSWORD);
  await lost.getByLabel('New password again').fill(OWN_PASSWORD);
  await lost.keyboard.press('Enter');
  await lost.getByText('Log in again with your new password.').waitFor();
  await logIn(lost, 'asha', OWN_PASSWORD);
  await lost.getByRole('button', { name: 'Asha Pillai', exact: true }).waitFor();
  // The manager and Asha. The call works before the block, so its later `FORBIDDEN` must come from
  // the block.
  expect(await ask(lost, 'listStaff')).toHaveLength(2);

  await openScreen('This lab', 'Computers');
  const row = page.getByRole('row', { name: 'Collection room' });
  await button('More actions for Collection room').click();
  await page.getByRole('menuitem', { name: 'Block' }).click();
  await page.keyboard.type('Left on a bus');
  await page.keyboard.press('Enter');
  await row.getByText(/^Blocked · /).waitFor();

  // A blocked computer still accepts new patients. The sync that follows does not throw either:
  // the patient stays on this computer, counted as the one pending change.
  await ask(lost, 'registerPatient', aPatient({ name: 'Ravi Menon' }));
  await ask(lost, 'syncNow');
  expect(await ask(lost, 'syncStatus')).toMatchObject({ blocked: true, pending: 1 });
  await expect(ask(lost, 'listStaff')).rejects.toThrow('FORBIDDEN');
  await lost.getByText('Can’t sync').waitFor();
  await logOut(lost, 'Asha Pillai');
  await lost.getByText('This computer is not allowed to sync. Ask your administrator.').waitFor();
  await logIn(lost, 'anjali');
  await lost.getByText('Use the password you last used on this computer.').waitFor();
  // Syncs the manager's computer first, so that its list reflects what the server has. The limit
  // is 2 although at most one patient is expected, so a patient sent twice would show.
  const patients = async () => {
    await ask(page, 'syncNow');
    return (await ask(page, 'listPatients', { limit: 2 })).map(({ name }) => name);
  };
  expect(await patients()).toEqual([]);

  await button('More actions for Collection room').click();
  await page.getByRole('menuitem', { name: 'Unblock' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Unblock' }).click();
  await row.getByText('In use').waitFor();
  // Asha logged out of this computer while it was blocked. Its sync must deliver the waiting
  // patient all the same.
  await ask(lost, 'syncNow');
  expect(await patients()).toEqual(['Ravi Menon']);
});

it('leaves no secret in the page, on the disk, in the logs or in the audit log', async () => {
  const { page, server } = work;
  await openScreen('Staff', 'Staff');
  await button('Asha Pillai').click();
  await button('Reset password').click();
  await page.keyboard.type('Forgot it');
  await page.keyboard.press('Enter');
  const temporary = await page.getByRole('dialog', { name: 'Temporary password for Asha Pillai' }).getByRole('group').innerText();
  // Besides the passwords and the activation code, these are the tokens that the server has
  // recorded in its traffic.
  const secrets = [code, FIRST_PASSWORD, OWN_PASSWORD, temporary, ...server.traffic.tokens];
  // The dialog still shows the temporary password, so it must be found, and nothing else. This
  // also proves that the search works, without which the empty results below would mean little.
  expect(await inMemory(page, secrets)).toEqual([temporary]);
  await lookUp(page);
  await button('Done').click();
  await openScreen('This lab', 'Audit log');
  // Waiting for the reason of the reset makes sure that the audit entries have loaded before the
  // memory is searched.
  await page.getByRole('table', { name: 'Audit entries' }).getByText('Forgot it').waitFor();

  // Both computers are checked, since each has handled different secrets. The results are lists,
  // so a failure shows what was found and not just that something was.
  for (const app of [work, second]) {
    expect(await inMemory(app.page, secrets)).toEqual([]);
    expect(secrets.filter(secret => app.output().includes(secret))).toEqual([]);
    expect(secrets.flatMap(secret => filesHolding(app.userData, secret))).toEqual([]);
  }
  const audit = JSON.stringify(server.lab.audit);
  expect(secrets.filter(secret => audit.includes(secret))).toEqual([]);
});
