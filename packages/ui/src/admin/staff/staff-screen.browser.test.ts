/*
 * Drives the staff screen in a browser and checks both what the user sees and which requests are
 * sent. Many tests hold a request, act while it is pending and then answer it themselves, which
 * fixes the order in which saves, reloads and typing meet. That order follows the form: saving an
 * existing person first reads the list, then sends the save, and then the list is reloaded. A hold
 * set too early therefore stops an earlier step than the one meant.
 */
import { expect, test } from 'vitest';
import { idOf } from '../../../page/made-up-lab.ts';
import { PEOPLE, staffMember } from '../../../page/made-up-staff.ts';
import { lookUp, openScene, type SceneWindow } from '../../../test/scene.ts';

const open = (scene: string) => openScene(`admin/staff/${scene}`);
const row = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true });
/**
 * `exact` is needed because names otherwise match in part: “Deactivate” would also find the filter
 * button “Deactivated 1”.
 */
const button = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true });
/**
 * Without `exact`, the label “Username” would match too.
 */
const shownName = (scene: SceneWindow) => scene.getByLabel('Name', { exact: true }).inputValue();
const cardButtons = (scene: SceneWindow) => scene.getByRole('region', { name: 'Staff card' }).getByRole('button').allInnerTexts();

// The search and the filter both leave Anjali out of the list, yet her form must stay, as it holds
// unsaved text.
test('a person with unsaved changes stays open while the list is searched, filtered or reloaded', async () => {
  const scene = await open('Staff');
  await scene.getByLabel('Title').fill('Manager');
  await scene.getByLabel('Search staff').fill('meera');
  await button(scene, 'Deactivated 1').click();
  expect(await shownName(scene)).toBe('Anjali Varkala');
  await scene.getByLabel('Title').press('Enter');
  await expect.poll(() => button(scene, 'Save').isDisabled()).toBe(true);
  // Only the title was typed. The name and the role ids come from the list that the save reads
  // just before it sends.
  expect(await scene.calls('saveStaff')).toEqual([
    [{ id: idOf(201), name: 'Anjali Varkala', title: 'Manager', staffRoleIds: [idOf(103)] }],
  ]);
  expect(await shownName(scene)).toBe('Anjali Varkala');
});

// After the change, Meera no longer fits the filter for active people, so the screen must keep her
// open although the list drops her.
test('a person stays open after they were deactivated, even if the search opened them and not a click', async () => {
  const scene = await open('Staff');
  await scene.getByLabel('Search staff').fill('meera');
  await button(scene, 'Deactivate').click();
  // The keys go to whatever has the focus, so this also checks that the dialog puts it in the
  // field for the reason.
  await scene.keyboard.type('Left');
  await scene.keyboard.press('Enter');
  await button(scene, 'Reactivate').waitFor();
  expect(await shownName(scene)).toBe('Meera Chirakkal');
});

test('whoever renames a person learns that the earlier work gets the new name too', async () => {
  const scene = await open('Staff');
  const told = scene.getByText('For another person, choose New staff member.');
  await scene.getByLabel('Title').fill('Manager');
  // The note depends on a changed name, so a changed title alone must not show it.
  expect(await told.count()).toBe(0);
  await scene.getByLabel('Name', { exact: true }).fill('Devi Menon');
  expect(await told.count()).toBe(1);
});

test('a new person is shown after saving, even if a search had found nobody', async () => {
  const scene = await open('Staff');
  // The search text doesn't occur in “R. Kumar”, so the new person is missing from the list even
  // after the reload. The card must show them all the same, while the list still says that nobody
  // matches.
  await scene.getByLabel('Search staff').fill('ravi kumar');
  await button(scene, 'New staff member').click();
  await scene.keyboard.type('R. Kumar');
  await scene.hold('saveStaff', 'listStaff');
  await scene.keyboard.press('Enter');
  const made = staffMember(290, 'R. Kumar');
  await scene.answer('saveStaff', made);
  await scene.answer('listStaff', [...PEOPLE, made]);
  await scene.getByRole('region', { name: 'Staff card' }).getByText('R. Kumar').waitFor();
  await scene.getByRole('list', { name: 'Staff' }).getByText('Nobody matches.').waitFor();
});

test('another person opens only after the current save has finished, and no dialog asks about it', async () => {
  const scene = await open('Staff');
  await scene.getByRole('checkbox', { name: 'Bench' }).click();
  // While this save is unanswered, the click on Faiz has to wait. Anjali stays shown, and no
  // dialog may ask about discarding, since her changes are already being saved.
  await scene.hold('saveStaff');
  await button(scene, 'Save').click();
  await row(scene, 'Faiz Kunnath').click();
  expect([await shownName(scene), await scene.getByRole('dialog').count()]).toEqual(['Anjali Varkala', 0]);
  await scene.answer('saveStaff', staffMember(201, 'Anjali Varkala'));
  await expect.poll(() => shownName(scene)).toBe('Faiz Kunnath');
});

// Here no save is running, so the click on another person does ask about the typed text.
test('another person opens after the typed changes were discarded', async () => {
  const scene = await open('Staff');
  await scene.getByLabel('Title').fill('Manager');
  await row(scene, 'Faiz Kunnath').click();
  await scene.getByRole('dialog').getByRole('button', { name: 'Discard changes' }).click();
  await expect.poll(() => shownName(scene)).toBe('Faiz Kunnath');
});

test.each([
  ['Jomon Elavan', 'Give a login', 'Give Jomon Elavan a login'],
  ['Meera Chirakkal', 'Deactivate', 'Deactivate Meera Chirakkal?'],
  ['Unni', 'Reactivate', 'Reactivate Unni?'],
  ['Faiz Kunnath', 'Remove from this lab', 'Remove Faiz Kunnath from this lab?'],
])('before text typed for %s is lost by “%s”, a dialog asks whether to discard it', async (name, action, title) => {
  const scene = await open('Staff');
  // Clicking the chosen filter takes it off. Otherwise Unni, who is deactivated, would not be in
  // the list.
  await button(scene, 'Active 5').click();
  await row(scene, name).click();
  await scene.getByLabel('Title').fill('Manager');
  await button(scene, action).click();
  await button(scene, 'Keep editing').click();
  // “Keep editing” must close the question without starting the action and without touching the
  // typed title.
  expect([await scene.getByRole('dialog').count(), await scene.getByLabel('Title').inputValue()]).toEqual([0, 'Manager']);
  await button(scene, action).click();
  // The save bar has a button with this name too. The last one is the dialog's.
  await button(scene, 'Discard changes').last().click();
  await scene.getByRole('dialog', { name: title }).waitFor();
});

test('text typed while the list reloads after a new login stays in the form', async () => {
  const scene = await open('Staff');
  await row(scene, 'Jomon Elavan').click();
  await button(scene, 'Give a login').click();
  await scene.keyboard.type('jomon');
  await scene.getByLabel('First password').fill('mango-tiger');
  // Holds the reload that follows the new login, so that the title can be typed before the fresh
  // list arrives.
  await scene.hold('listStaff');
  await scene.keyboard.press('Enter');
  await scene.getByRole('dialog').waitFor({ state: 'detached' });
  await scene.getByLabel('Title').fill('Driver');
  await scene.answer('listStaff', [staffMember(203, 'Jomon Elavan')]);
  // This text shows that the fresh record has reached the card. Only then does the check of the
  // title prove that the reload left the form alone.
  await scene.getByText('Logs in as jomon').waitFor();
  expect(await scene.getByLabel('Title').inputValue()).toBe('Driver');
});

test('saving a person keeps the id of a removed role, and text typed during the save stays in the form', async () => {
  const scene = await open('Staff');
  await row(scene, 'Faiz Kunnath').click();
  // The space at the end is deliberate: the save sends the trimmed title, and the field must show
  // the trimmed one afterwards.
  await scene.getByLabel('Title').fill('Technician ');
  await scene.hold('saveStaff');
  await button(scene, 'Save').click();
  await scene.getByLabel('Name', { exact: true }).fill('Faiz K');
  const [faiz] = PEOPLE.filter(({ name }) => name === 'Faiz Kunnath');
  if (!faiz) throw new Error('Faiz is not made up');
  // Held only now, because the save itself reads the list before it sends. An earlier hold would
  // have stopped it there.
  await scene.hold('listStaff');
  await scene.answer('saveStaff', faiz);
  await scene.answer('listStaff', [{ ...faiz, title: 'Technician' }]);
  // The id 199 belongs to a role that was removed and has no checkbox. It must still be sent, or
  // saving a title would take the role id away.
  expect(await scene.calls('saveStaff')).toMatchObject([[{ title: 'Technician', staffRoleIds: [idOf(101), idOf(199)] }]]);
  // The name was typed during the save, so it stays as unsaved text, while the title takes the
  // saved value.
  expect([await shownName(scene), await scene.getByLabel('Title').inputValue()]).toEqual(['Faiz K', 'Technician']);
  expect(await scene.calls('reportDraft')).toEqual(expect.arrayContaining([[true]]));
  await button(scene, 'Discard changes').click();
  // The last report must be false, or the draft would still count as unsaved after it was
  // discarded.
  expect((await scene.calls('reportDraft')).at(-1)).toEqual([false]);
});

// The third column is what must be sent: the typed field as typed, and the other field from the
// answered list.
test.each([
  ['Title', 'Reception', { name: 'Meera C', title: 'Reception' }],
  ['Name', 'Meera Nair', { name: 'Meera Nair', title: 'Cashier' }],
])('saving a changed %s keeps what another administrator has changed meanwhile', async (label, text, sent) => {
  const scene = await open('Staff');
  await row(scene, 'Meera Chirakkal').click();
  await scene.getByLabel(label, { exact: true }).fill(text);
  await scene.getByRole('checkbox', { name: 'Bench' }).click();
  // The save now waits for its fresh list, so the answer below plays the other administrator's
  // changes.
  await scene.hold('listStaff');
  await button(scene, 'Save').click();
  // Another administrator has removed her front desk role, and corrected her name and title.
  await scene.answer('listStaff', [staffMember(204, 'Meera C', { title: 'Cashier', staffRoleIds: [idOf(104)] })]);
  // Ticking “Bench” added 101. Put onto the fresh roles, which hold just 104, this gives 101 and
  // 104, so the removed front desk role isn't restored.
  expect(await scene.calls('saveStaff')).toEqual([[{ id: idOf(204), ...sent, staffRoleIds: [idOf(101), idOf(104)] }]]);
});

test('pressing Enter twice adds only one new person, and then the first person of the list opens', async () => {
  const scene = await open('Staff');
  await button(scene, 'New staff member').click();
  // The name is still empty, so this shows a message and sends nothing. The focus stays in the
  // field, where the next keys go.
  await scene.keyboard.press('Enter');
  await scene.getByText('Enter a name.').waitFor();
  await scene.keyboard.type('Asha Pillai');
  await scene.getByLabel('Person to copy').selectOption({ label: 'Faiz Kunnath · Senior technician' });
  await scene.hold('saveStaff', 'listStaff');
  await scene.getByLabel('Name', { exact: true }).press('Enter');
  // The first save is still held, so this second Enter must not send another one.
  await scene.getByLabel('Name', { exact: true }).press('Enter');
  const asha = staffMember(301, 'Asha Pillai');
  await scene.answer('saveStaff', asha);
  await scene.answer('listStaff', [staffMember(302, 'Anjali Varkala'), asha]);
  await expect.poll(() => shownName(scene)).toBe('Anjali Varkala');
  await scene.getByRole('status').getByText('Saved.').waitFor();
  // The copied person also has a role that was removed. That role isn't copied.
  expect(await scene.calls('saveStaff')).toEqual([[{ name: 'Asha Pillai', title: null, staffRoleIds: [idOf(101)] }]]);
});

test('after a lost response, a retry doesn’t add the new person twice, and text typed meanwhile stays', async () => {
  const scene = await open('Staff');
  await button(scene, 'New staff member').click();
  await scene.keyboard.type('Asha Pillai');
  // The server saves the person, but the screen sees a failure. A plain retry would then add a
  // second record.
  await scene.loseAnswer('saveStaff');
  await scene.keyboard.press('Enter');
  await scene.getByText('The server had a problem. Try again shortly.').waitFor();
  await scene.hold('listStaff');
  await scene.keyboard.press('Enter');
  // The retry recognises its own record only if the person is active and the name, title and roles
  // equal what was typed. No role was ticked, so the list of roles is empty.
  const staff = [...PEOPLE, staffMember(306, 'Asha Pillai', { username: null, staffRoleIds: [] })];
  // Answers the retry's check of whether the person already exists. They do, so no second save is
  // sent.
  await scene.answer('listStaff', staff);
  await scene.getByLabel('Title').fill('Trainee');
  // Answers the reload after the save. The title was typed between the two answers and must
  // survive it.
  await scene.answer('listStaff', staff);
  await scene.getByRole('region', { name: 'Staff card' }).getByText('Asha Pillai').waitFor();
  expect([await scene.getByLabel('Title').inputValue(), await scene.calls('saveStaff')]).toMatchObject([
    'Trainee',
    [[{ name: 'Asha Pillai' }]],
  ]);
});

test('a temporary password can’t be closed by stray keys, and can’t be seen again after “Done”', async () => {
  // The clock stands still. Otherwise, the keys could come so late on a slow computer that they count as intended.
  const scene = await openScene('admin/staff/CompanyAdmin', { clockAt: '2026-11-08T06:30:00Z' });
  await row(scene, 'Meera Chirakkal').click();
  await button(scene, 'Reset password').click();
  // Without a reason, the dialog must stay open and send nothing.
  await scene.keyboard.press('Enter');
  await scene.getByText('Give a reason. It is kept in the audit log.').waitFor();
  await scene.keyboard.type(' Forgot it ');
  await scene.keyboard.press('Enter');
  const shown = scene.getByRole('dialog', { name: 'Temporary password for Meera Chirakkal' });
  await shown.waitFor();
  // These are keys that someone may still be pressing from the dialog before. None may close this
  // one, as the password is shown just once.
  for (const key of ['Enter', 'Escape', 'Tab', 'Enter']) await scene.keyboard.press(key);
  expect([await scene.getByRole('dialog').count(), await shown.innerText()]).toEqual([
    1,
    expect.stringContaining('mango-tiger-7294-lamp'),
  ]);
  await lookUp(scene);
  await scene.keyboard.press('Escape');
  await button(scene, 'Done').click();
  expect(await scene.content()).not.toContain('mango-tiger');
  // The reason is sent without its outer spaces, and the earlier Enter without a reason made no
  // request.
  expect(await scene.calls('resetPassword')).toEqual([[idOf(204), 'Forgot it']]);
});

// Anjali is the logged-in user, so she gets no action on herself. Faiz also works at another lab,
// so an ordinary user can only remove him, while a company admin can reset his password and finds
// both dangerous actions in the “⋯” menu.
test.each([
  ['Staff', 'Anjali Varkala', ['History']],
  ['Staff', 'Faiz Kunnath', ['History', 'Remove from this lab']],
  ['CompanyAdmin', 'Faiz Kunnath', ['History', 'Reset password', '⋯']],
  ['Staff', 'Jomon Elavan', ['History', 'Give a login', 'Deactivate']],
  ['Staff', 'Unni', ['History', 'Reactivate']],
])('in the scene “%s”, the card of %s has the buttons %j', async (scene, name, buttons) => {
  const screen = await open(scene);
  // The button's name also holds a count, so the pattern matches only its start. The click takes
  // the filter off, which brings Unni into the list.
  await screen.getByRole('button', { name: /^Active/ }).click();
  await row(screen, name).click();
  expect(await cardButtons(screen)).toEqual(buttons);
});

test('the first username and password are checked before they are sent, and stay in the form if the connection is lost', async () => {
  const scene = await open('Staff');
  await row(scene, 'Jomon Elavan').click();
  await button(scene, 'Give a login').click();
  await scene.keyboard.type('Jomon E');
  await scene.keyboard.press('Enter');
  await scene.getByText('A username uses letters, digits and . _ @ + -, and starts with a letter or digit.').waitFor();
  await scene.getByLabel('Username').fill(' Jomon.E ');
  // Nine characters, one fewer than the minimum.
  await scene.getByLabel('First password').fill('123456789');
  await scene.keyboard.press('Enter');
  await scene.getByText('The first password needs at least 10 characters.').waitFor();
  // Ten spaces are long enough and are sent unchanged: unlike the username, a password isn't
  // trimmed.
  await scene.getByLabel('First password').fill('          ');
  await scene.hold('createLogin');
  await scene.keyboard.press('Enter');
  await scene.refuse('createLogin', 'OFFLINE');
  expect(await scene.calls('createLogin')).toEqual([[idOf(203), 'jomon.e', '          ']]);
  // The request had the username as `jomon.e`, but the field keeps what was typed, so the user can
  // try again.
  expect(await scene.getByLabel('Username').inputValue()).toBe(' Jomon.E ');
  await scene.keyboard.press('Escape');
  // After the lost connection nothing can be changed until “Try again” succeeds, so one button is
  // disabled and the other is gone.
  expect([await button(scene, 'Give a login').isDisabled(), await button(scene, 'New staff member').count()]).toEqual([true, 0]);
  await button(scene, 'Try again').click();
  await button(scene, 'New staff member').waitFor();
});

test('a user who may not see roles can edit a person without changing their roles', async () => {
  const scene = await open('WithoutRoles');
  await row(scene, 'Meera Chirakkal').click();
  await scene.getByText('You can’t see roles, so their roles stay as they are.').waitFor();
  await scene.getByLabel('Title').fill('');
  await scene.keyboard.press('Enter');
  // The request holds no role ids at all. An empty list would instead say that the person has no
  // roles. The emptied title is sent as null.
  expect(await scene.calls('saveStaff')).toEqual([[{ id: idOf(204), name: 'Meera Chirakkal', title: null }]]);
  await button(scene, 'Add someone from another lab').click();
  await scene.keyboard.type('lekha');
  await scene.keyboard.press('Enter');
  await scene.getByRole('region', { name: 'Staff card' }).getByText('Lekha Poovathur').waitFor();
  expect(await scene.calls('addStaffToLab')).toEqual([['lekha', []]]);
});
