/*
 * Drives the roles screen in a browser and checks both what the user sees and which calls are
 * sent. Each test opens a scene and acts through labels and buttons. Calls named in hold wait
 * until the test answers or refuses them, which fixes the order in which typing, saving and
 * reloading meet. Many of the cases have another administrator change the same role in between, or
 * a save that fails halfway, and check that neither side's work is lost.
 */
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { auditEntry, idOf } from '../../../page/made-up-lab.ts';
import { ROLES } from '../../../page/made-up-staff.ts';
import { openScene, type SceneWindow } from '../../../test/scene.ts';

const open = (scene: string) => openScene(`admin/roles/${scene}`);
/**
 * The exact match keeps a short name such as "Bench" from also finding longer names that contain
 * it.
 */
const button = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true });
const name = (scene: SceneWindow) => scene.getByLabel('Name', { exact: true });
/**
 * Keeps the calls that write, in the order they were sent. Reads such as listStaffRoles are
 * dropped, so that a reload doesn't disturb the comparison.
 */
const changes = async (scene: SceneWindow) => (await scene.log()).filter(call => /^(save|set|delete)/.test(call));
/**
 * The permissions of the first made-up role, in sorted order. Some tests pick them by index, so
 * the order matters.
 */
const BENCH = ['lab-test-results.enter', 'lab-test-samples.manage', 'work-invoice-list.view'];

/**
 * Only the top and bottom edges count, and the whole part must fit: one that is cut off at the
 * lower edge is not in view.
 */
const isInView = (part: Locator) =>
  part.evaluate(element => {
    const { top, bottom } = element.getBoundingClientRect();
    return top >= 0 && bottom <= window.innerHeight;
  });

test('a renamed role stays open though it moves down the list, and keeps what another administrator has changed', async () => {
  const scene = await open('Roles');
  await name(scene).fill('Zebra');
  await scene.getByLabel('Search roles').fill('enter results');
  // Held before the save starts, because saving reads the roles once before the change is sent and
  // once after it.
  await scene.hold('listStaffRoles');
  await name(scene).press('Enter');
  const [bench, ...others] = ROLES;
  // Indexing may give undefined, so this check is also what lets the compiler accept the spread of
  // bench below.
  if (!bench) throw new Error('No role is made up');
  // Another administrator has cut Bench down to one permission. The user changed only the name, so
  // the save must send that one permission, not the three the form was opened with.
  await scene.answer('listStaffRoles', [{ ...bench, permissions: ['lab-test-results.enter'] }, ...others]);
  // The renamed role now comes last. The form must follow it by its id, not by its position.
  await scene.answer('listStaffRoles', [...others, { ...bench, name: 'Zebra', permissions: ['lab-test-results.enter'] }]);
  expect(await changes(scene)).toEqual([
    `saveStaffRole({"id":"${idOf(101)}","name":"Zebra","permissions":["lab-test-results.enter"]})`,
  ]);
  expect([await name(scene).inputValue(), await button(scene, 'Save').isDisabled()]).toEqual(['Zebra', true]);
  // The last report says that nothing is unsaved any more.
  expect((await scene.calls('reportDraft')).at(-1)).toEqual([false]);
});

test('a ticked permission stays ticked after a failed save, and saving again keeps another administrator’s changes', async () => {
  const scene = await open('Roles');
  // Bench doesn't include this permission, so the click adds it.
  await scene.getByLabel('Make and change invoices').click();
  await scene.hold('listStaffRoles', 'saveStaffRole');
  await button(scene, 'Save').click();
  // The save reads the roles first and finds them unchanged; only then is the save itself refused.
  await scene.answer('listStaffRoles', ROLES);
  await scene.refuse('saveStaffRole', 'SERVER_ERROR');
  // Another administrator has removed one permission and added another.
  const theirs = ROLES.map((role, index) =>
    index === 0 ? { ...role, permissions: [...BENCH.slice(1), 'patients.read'] } : role,
  );
  // Answers the reload after the failed save, so the other administrator's change arrives while
  // the tick is still unsaved.
  await scene.answer('listStaffRoles', theirs);
  await button(scene, 'Save').click();
  await scene.answer(
    'listStaffRoles',
    theirs.map((role, index) => (index === 0 ? { ...role, name: 'Lab bench' } : role)),
  );
  // Index 1 is the second save. It takes the samples, worklist and patient permissions from the
  // other administrator, adds the user's tick, and leaves out the removed
  // 'lab-test-results.enter'. The name is the new one from the list, as the user never typed one.
  await expect
    .poll(async () => (await scene.calls('saveStaffRole'))[1])
    .toMatchObject([{ name: 'Lab bench', permissions: [BENCH[1], 'patient-invoices.manage', 'patients.read', BENCH[2]] }]);
});

test('changed limits are sent after the role, alone if only they changed, and not at all if they aren’t numbers', async () => {
  const scene = await open('Roles');
  await scene.getByLabel('Discount limit (%)').fill('a tenth');
  await scene.getByLabel('Discount limit (%)').press('Enter');
  await scene.getByText('Enter the discount limit as 0 to 100, such as 10.').waitFor();
  await scene.getByLabel('Discount limit (%)').fill('12.5');
  await scene.getByLabel('Discount limit (%)').press('Enter');
  // 12.5% is sent as 1250 and the untouched refund limit as 0. The first Enter sent nothing, and
  // no saveStaffRole appears because the name and permissions are unchanged.
  await expect.poll(() => changes(scene)).toEqual([`setStaffRoleLimits("${idOf(101)}", 1250, 0)`]);

  // The server saves the role but refuses its limit. The next save sends only the limit.
  await expect.poll(() => button(scene, 'Save').isDisabled()).toBe(true);
  await name(scene).fill('Lab bench');
  await scene.getByRole('radio', { name: 'No limit' }).click();
  await scene.hold('setStaffRoleLimits');
  await button(scene, 'Save').click();
  await scene.refuse('setStaffRoleLimits', 'CANNOT_GRANT_LIMIT');
  await scene.getByText('That limit is higher than your own, so you can’t give it. Ask someone whose limit covers it.').waitFor();
  await button(scene, 'Save').click();
  await scene.answer('setStaffRoleLimits', { staffRoleId: idOf(101), discountLimitBp: 1250, refundLimitPaise: null });
  // slice(1) skips the limits call from the first half. Save was pressed twice, yet the role is
  // sent once: that part had succeeded, so the retry repeats only the limits.
  expect((await changes(scene)).slice(1)).toEqual([
    `saveStaffRole(${JSON.stringify({ id: idOf(101), name: 'Lab bench', permissions: BENCH })})`,
    `setStaffRoleLimits("${idOf(101)}", 1250, null)`,
    `setStaffRoleLimits("${idOf(101)}", 1250, null)`,
  ]);
});

test.each([
  ['Discount limit (%)', 1250, 20_000],
  ['Refund limit (₹)', 500, 1250],
])('changing the field “%s” keeps the other limit as another administrator has set it meanwhile', async (limit, ...sent) => {
  const scene = await open('Roles');
  await scene.getByLabel(limit).fill('12.5');
  await scene.hold('listStaffRoles');
  await button(scene, 'Save').click();
  const theirs = { discountLimitBp: 500, refundLimitPaise: 20_000 };
  await scene.answer(
    'listStaffRoles',
    ROLES.map(role => ({ ...role, ...theirs })),
  );
  await expect.poll(() => scene.calls('setStaffRoleLimits')).toEqual([[idOf(101), ...sent]]);
});

test('a new role whose limits were refused shows a note about it until they are saved', async () => {
  const scene = await open('Roles');
  // Nobody holds a new role yet, so it doesn't match this filter. Its card must be shown all the
  // same.
  await scene.getByRole('button', { name: /^In use/ }).click();
  await button(scene, 'New role').click();
  // Typed without clicking a field first, so this works only if the name field has the focus.
  await scene.keyboard.type('Camp');
  await scene.getByLabel('Discount limit (%)').fill('10');
  await scene.getByLabel('Refund limit (₹)').fill('500');
  await scene.hold('setStaffRoleLimits');
  await scene.getByLabel('Discount limit (%)').press('Enter');
  // Pressed again while the limits call is still held. The calls compared at the end contain one
  // saveStaffRole, so this must not start a second save.
  await scene.getByLabel('Discount limit (%)').press('Enter');
  await scene.refuse('setStaffRoleLimits', 'CANNOT_GRANT_LIMIT');
  const note = scene.getByText(/^Camp was made, but its limits were not set: That limit is higher/);
  await note.waitFor();
  expect(await scene.getByRole('region', { name: 'Role card' }).innerText()).toContain('Camp');
  await scene.getByLabel('Refund limit (₹)').fill('250.50');
  await button(scene, 'Save').click();
  await scene.answer('setStaffRoleLimits', { staffRoleId: idOf(154), discountLimitBp: 0, refundLimitPaise: 25_050 });
  // Waits until the note has left the page, which must happen only once the limits are saved.
  await note.waitFor({ state: 'detached' });
  // 10% is sent as 1000 and ₹500 as 50000. After the refusal only the refund limit is typed again,
  // so the second call has 0 for the discount and 25050 for ₹250.50.
  expect(await changes(scene)).toEqual([
    'saveStaffRole({"name":"Camp","permissions":[]})',
    `setStaffRoleLimits("${idOf(154)}", 1000, 50000)`,
    `setStaffRoleLimits("${idOf(154)}", 0, 25050)`,
  ]);
});

test('text typed while a new role is saved stays, and a retry after a lost response doesn’t make a second role', async () => {
  const scene = await open('Roles');
  await button(scene, 'New role').click();
  await scene.keyboard.type('Camp');
  // The role is saved but the answer never arrives, so the page sees an error and can't tell that
  // Camp exists.
  await scene.loseAnswer('saveStaffRole');
  await scene.keyboard.press('Enter');
  await scene.getByText('The server had a problem. Try again shortly.').waitFor();
  await scene.hold('listStaffRoles');
  await scene.keyboard.press('Enter');
  // What the server holds by now: Camp is in the list, with an id and both limits at 0.
  const roles = [...ROLES, { id: idOf(154), name: 'Camp', permissions: [], discountLimitBp: 0, refundLimitPaise: 0 }];
  await scene.answer('listStaffRoles', roles);
  // Typed between the two answers, while the retry is still running, so the reload must not
  // overwrite it.
  await name(scene).fill('Camp at the harbour');
  await scene.answer('listStaffRoles', roles);
  await scene.getByRole('region', { name: 'Role card' }).getByText('Camp').waitFor();
  expect([await name(scene).inputValue(), (await scene.calls('reportDraft')).at(-1)]).toEqual(['Camp at the harbour', [true]]);
  // The retry found Camp in the list, so no second saveStaffRole was sent.
  expect(await changes(scene)).toHaveLength(1);
  await button(scene, 'Discard changes').click();
  // Discarding goes back to the saved name and not to an empty form, because the role exists now.
  expect(await name(scene).inputValue()).toBe('Camp');
});

test('typed text stays in the form without a connection, and once it is discarded the role is shown read-only', async () => {
  const scene = await open('Roles');
  await name(scene).fill('Zebra');
  await scene.hold('saveStaffRole');
  await button(scene, 'Save').click();
  await scene.refuse('saveStaffRole', 'OFFLINE');
  // Save is disabled although the text is unsaved, since there is no connection to save it over.
  expect([await name(scene).inputValue(), await button(scene, 'Save').isDisabled()]).toEqual(['Zebra', true]);
  await button(scene, 'Discard changes').click();
  // Without the form, the permissions are shown as text. The exact name keeps "Role card" from
  // matching.
  expect(await scene.getByRole('region', { name: 'Role', exact: true }).innerText()).toContain('See the worklist');
  // Once the connection is tried again, the name field comes back.
  await button(scene, 'Try again').click();
  await name(scene).waitFor();
});

test('a long error message wraps and doesn’t move anything on the screen', async () => {
  const scene = await open('Roles');
  const column = () => scene.getByRole('region', { name: 'Beside' }).boundingBox();
  const before = await column();
  await name(scene).fill('Zebra');
  await scene.hold('saveStaffRole');
  await button(scene, 'Save').click();
  await scene.refuse('saveStaffRole', 'LAST_ADMIN');
  await scene.getByText('That would leave nobody able to manage staff.').waitFor();
  // Only the left edge and the width are compared, as wrapping may make the message taller.
  expect(await column()).toMatchObject({ x: before?.x, width: before?.width });
});

test('an open history scrolls into view, reloads after each change, and doesn’t hide the error of a save', async () => {
  // A smaller window, in which an opened history has to be scrolled to.
  const scene = await openScene('admin/roles/Roles', { viewport: { width: 1024, height: 768 } });
  await button(scene, 'History').click();
  const entries = scene.getByRole('region', { name: 'History of Bench' }).getByRole('listitem');
  await entries.first().waitFor();
  // isVisible doesn't consider scrolling, so false means that Save isn't displayed at all while
  // nothing has changed.
  expect([await isInView(entries.first()), await button(scene, 'Save').isVisible()]).toEqual([true, false]);
  await name(scene).fill('Lab bench');
  await scene.hold('saveStaffRole');
  await button(scene, 'Save').click();
  await scene.refuse('saveStaffRole', 'LAST_ADMIN');
  expect(await isInView(scene.getByText('That would leave nobody able to manage staff.'))).toBe(true);
  // Held so that the reload of the history after the save gets a known answer with a single entry.
  await scene.hold('listAudit');
  await button(scene, 'Save').click();
  await scene.answer('saveStaffRole', { id: idOf(101), name: 'Lab bench', permissions: BENCH });
  await scene.answer('listAudit', { entries: [auditEntry(7, { action: 'staff-role.updated' })], nextCursor: null });
  // One entry shows that the list was replaced by the new answer.
  expect(await entries.count()).toBe(1);
});

test('users can’t add a permission that they don’t have to a role, but can remove it', async () => {
  const scene = await open('HoldsLittle');
  await button(scene, 'Front desk').click();
  const invoices = scene.getByLabel('Make and change invoices');
  await invoices.click();
  // The first click removes the permission and the second puts it back. That is allowed though the
  // user lacks it, because the role already had it.
  await invoices.click();
  expect([await invoices.isChecked(), await scene.getByLabel('Take and change orders').isDisabled()]).toEqual([true, true]);
  await button(scene, 'New role').click();
  // A new role has no permissions of its own, so the same box is now disabled.
  expect(await invoices.isDisabled()).toBe(true);
  await scene.getByLabel('Role to copy').selectOption({ label: 'Front desk · 5 permissions' });
  // Of the five permissions, 5 − 3 = 2 can't be given and are left out.
  await scene.getByText('3 ticked from Front desk; 2 left out because you don’t hold them.').waitFor();
});

test('a role that someone has can’t be removed, and the dialog says why', async () => {
  const scene = await open('Roles');
  await button(scene, 'Remove').click();
  await button(scene, 'Remove role').click();
  await scene.getByText('Someone still has this role. Take it from them first, then remove it.').waitFor();
  await scene.keyboard.press('Escape');
  // The role must still be in the list after the refusal.
  await button(scene, 'Bench').waitFor();
});

test('a permission whose roles nobody has says so in place of the people’s names', async () => {
  // Held from the opening on, because the scene may ask for the staff before a later hold could
  // take effect.
  const scene = await openScene('admin/who-can/WhoCan', { held: ['listStaff'] });
  await scene.answer('listStaff', [], 1);
  // An empty staff list is an answer, so the line names nobody instead of leaving the people out.
  // The text can stand on several lines, hence first.
  await scene.getByText('People: Nobody working here holds those roles.').first().waitFor();
});
