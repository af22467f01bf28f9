/*
 * Tests in a browser how lists, confirmation dialogs and rows edited in place behave while
 * requests are slow, fail or lose their response. A test holds a request by name, acts on the
 * page, then answers or refuses the request at a chosen moment, so the state in between can be
 * checked. The calls recorded by the scene show what was sent and what the page reported. Requests
 * must be held before the action that sends them.
 */
import { describe, expect, test } from 'vitest';
import { INVOICING_SETUP, STAFF } from '../../page/made-up-lab.ts';
import { openScene, type SceneWindow } from '../../test/scene.ts';

/**
 * The third person of the made-up staff. The dialog test expects his id in the request.
 */
const ravi = STAFF[2];
const press = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true }).click();
const people = (scene: SceneWindow) => scene.getByRole('list', { name: 'People' }).getByRole('listitem').count();
const problems = (scene: SceneWindow) => scene.getByRole('alert').allInnerTexts();
/**
 * Prefers the accessible label, since a field or an icon button may have no text of its own.
 */
const focused = (scene: SceneWindow) =>
  scene.evaluate(() => document.activeElement?.getAttribute('aria-label') ?? document.activeElement?.textContent);
/**
 * The message after a change couldn't reach the server. A failed reload shows a different one.
 */
const OFF = 'No connection. Changes are turned off until the server can be reached.';

describe('loading records from the server', () => {
  test('the result of the newest request is shown, whichever response arrives first', async () => {
    const scene = await openScene('records/kit/Changes');
    await scene.hold('listStaff');
    await press(scene, 'Read again');
    await press(scene, 'Read again');
    // The index 1 picks the second of the two held requests, so the newer one is answered first,
    // with a single person.
    await scene.answer('listStaff', STAFF.slice(0, 1), 1);
    expect(await people(scene)).toBe(1);
    await scene.answer('listStaff', STAFF);
    // The older response arrives last with the full staff and must not replace the newer list.
    expect(await people(scene)).toBe(1);
  });

  test('a failed reload keeps the records, shows the reason and disables changes until a reload succeeds', async () => {
    const scene = await openScene('records/kit/Changes');
    await scene.hold('listStaff');
    await press(scene, 'Read again');
    await scene.refuse('listStaff', 'OFFLINE');
    expect(await problems(scene)).toEqual(['No connection. These changes are made on the server, so they need a connection.']);
    const change = scene.getByRole('button', { name: 'remove Ravi Menon' });
    // All three people are still listed, but the button to change one of them is disabled.
    expect([await people(scene), await change.isDisabled()]).toEqual([3, true]);
    expect((await scene.calls('reportReadProblem')).at(-1)).toEqual([true]);
    await press(scene, 'Try again');
    // The request is still held, so the retry also waits for an answer given here.
    await scene.answer('listStaff', STAFF);
    expect([await problems(scene), await change.isDisabled()]).toEqual([[], false]);
    expect((await scene.calls('reportReadProblem')).at(-1)).toEqual([false]);
  });

  test('after an offline login no request is sent until the user logs in online', async () => {
    // Held from the start, so the first load is still waiting when the user logs in offline.
    const scene = await openScene('records/kit/Changes', { held: ['listStaff'] });
    await press(scene, 'Log in offline');
    await scene.answer('listStaff', STAFF);
    // Counted after the first load, so that the checks below see only requests sent later.
    const asked = (await scene.calls('listStaff')).length;
    await press(scene, 'Read again');
    expect((await problems(scene))[0]).toMatch(/^Staff are changed on the server\. You logged in offline/);
    expect((await scene.calls('listStaff')).length).toBe(asked);
    await press(scene, 'Log in online');
    // Logging in online sends one request by itself; "Read again" isn't pressed again.
    await expect.poll(() => scene.calls('listStaff')).toHaveLength(asked + 1);
  });
});

describe('the dialog that asks before a change', () => {
  test('it sends the trimmed reason once, and can’t be cancelled while the request runs', async () => {
    const scene = await openScene('records/kit/Changes');
    await scene.hold('deactivateStaff');
    await press(scene, 'deactivate Ravi Menon');
    const dialog = scene.getByRole('dialog', { name: 'Deactivate Ravi Menon?' });
    const reason = dialog.getByLabel('Reason');
    // Spaces alone count as no reason, so submitting them shows an error.
    await reason.fill('   ');
    await scene.keyboard.press('Enter');
    expect(await problems(scene)).toEqual(['Give a reason. It is kept in the audit log.']);
    await reason.fill('  Moved away ');
    // Submits twice within one browser task, before the page can render a disabled button. The
    // single call expected below shows that the second submission is ignored.
    await dialog.locator('form').evaluate((form: HTMLFormElement) => {
      form.requestSubmit();
      form.requestSubmit();
    });
    // The request is still held, so Escape must leave the dialog open.
    await scene.keyboard.press('Escape');
    expect([await dialog.getByRole('button', { name: 'Cancel' }).isDisabled(), await dialog.count()]).toEqual([true, 1]);
    expect(await scene.calls('deactivateStaff')).toEqual([[ravi?.id, 'Moved away']]);

    await scene.refuse('deactivateStaff', 'LAST_ADMIN');
    expect(await problems(scene)).toEqual([
      'That would leave nobody able to manage staff. Keep at least one person who can manage staff.',
    ]);
    // After a refusal the text stays as it was typed, spaces included, although the request
    // carried the trimmed reason. `done` isn't called until the change succeeds.
    expect([await reason.inputValue(), await scene.calls('done')]).toEqual(['  Moved away ', []]);
    // Tab moves the focus from the reason to the button that confirms the change.
    await scene.keyboard.press('Tab');
    await scene.keyboard.press('Enter');
    await scene.answer('deactivateStaff', undefined);
    // One call without arguments: the outer list holds the calls, the inner one the arguments of a
    // call.
    expect([await dialog.count(), await scene.calls('done')]).toEqual([0, [[]]]);
    // With the dialog closed, the page must no longer report unsaved input.
    expect((await scene.calls('reportDraft')).at(-1)).toEqual([false]);
  });

  test('for a dangerous change the focus starts on Cancel; for others the main button comes first', async () => {
    const scene = await openScene('records/kit/Changes');
    const buttons = () => scene.getByRole('dialog').locator('form').getByRole('button').allInnerTexts();
    await press(scene, 'remove Meera Nair');
    // Cancel comes first and has the focus, so pressing Enter straight away doesn't remove
    // anybody.
    expect([await buttons(), await focused(scene)]).toEqual([['Cancel', 'Remove'], 'Cancel']);
    await scene.keyboard.press('Escape');
    // Closing the dialog returns the focus to the button that opened it.
    expect(await focused(scene)).toBe('remove Meera Nair');
    await press(scene, 'reset Meera Nair');
    expect(await buttons()).toEqual(['Reset password', 'Cancel']);
  });

  test('a change that can’t reach the server disables all changes and offers to try again', async () => {
    const scene = await openScene('records/kit/Changes');
    await scene.hold('removeStaffFromLab');
    await press(scene, 'remove Meera Nair');
    await press(scene, 'Remove');
    await scene.refuse('removeStaffFromLab', 'OFFLINE');
    await press(scene, 'Cancel');
    expect(await problems(scene)).toEqual([OFF]);
    // Ravi's button is checked although the failed change was for Meera, because one unreachable
    // request turns off the changes for the whole list.
    expect([await people(scene), await scene.getByRole('button', { name: 'remove Ravi Menon' }).isDisabled()]).toEqual([3, true]);
    await press(scene, 'Try again');
    await expect.poll(() => problems(scene)).toEqual([]);
  });

  test('if the response to a change is lost, the list reloads and shows whether the change was made', async () => {
    const scene = await openScene('records/kit/Changes');
    await scene.hold('removeStaffFromLab', 'listStaff');
    await press(scene, 'remove Meera Nair');
    await press(scene, 'Remove');
    // Unlike OFFLINE, this error leaves open whether the server made the change, so the page has
    // to read the list again.
    await scene.refuse('removeStaffFromLab', 'SERVER_ERROR');
    // The list comes back one person shorter, as if the removal had been made before its response
    // was lost.
    await scene.answer('listStaff', STAFF.slice(1));
    expect(await people(scene)).toBe(2);
  });
});

describe('a table whose rows are edited in place', () => {
  const table = (scene: SceneWindow) => scene.getByRole('table', { name: 'Tags' });
  // Gives null for a row without a label, so the positions in the result match the rows of the
  // table.
  const rowNames = (scene: SceneWindow) =>
    table(scene)
      .getByRole('row')
      .evaluateAll(rows => rows.map(row => row.getAttribute('aria-label')));
  // The argument of the newest report: true while the row holds unsaved input.
  const lastDraft = async (scene: SceneWindow) => (await scene.calls('reportDraft')).at(-1)?.[0];

  test('a row opens with the focus in its first field, saves on Enter and returns the focus', async () => {
    const scene = await openScene('records/kit/List', { asShipped: true });
    await scene.hold('saveTag');
    // The page has already read the list by now, so later reads are counted from this number.
    const reads = (await scene.calls('getInvoicingSetup')).length;
    await press(scene, 'Edit Staff family');
    expect(await focused(scene)).toBe('Name');
    await scene.keyboard.type('Family');
    expect(await lastDraft(scene)).toBe(true);
    await scene.getByLabel('Name').fill('Staff family');
    // Typing the saved name back leaves nothing to lose, so the row no longer counts as a draft.
    expect(await lastDraft(scene)).toBe(false);
    await scene.getByLabel('Name').fill('');
    // An empty name is stopped by the form itself. The single `saveTag` call expected further down
    // confirms that this attempt sent nothing.
    await scene.keyboard.press('Enter');
    expect(await problems(scene)).toEqual(['Enter the name.']);
    await scene.getByLabel('Name').fill('Family');
    await scene.keyboard.press('Enter');
    await scene.answer('saveTag', INVOICING_SETUP);
    // The whole record is sent, including `hidden`, which wasn't edited.
    expect(await scene.calls('saveTag')).toEqual([[{ id: INVOICING_SETUP.tags[1]?.id, name: 'Family', hidden: false }]]);
    expect(await focused(scene)).toBe('Edit Staff family');
    // The list is loaded before the save, to include changes from other computers, and again after it.
    expect(await scene.calls('getInvoicingSetup')).toHaveLength(reads + 2);
  });

  test('while a row is being saved it stays open, and no other row can be opened', async () => {
    const scene = await openScene('records/kit/List');
    await scene.hold('saveTag');
    await press(scene, 'Add tag');
    // Typed without choosing a field, because opening the row puts the focus in its first one.
    await scene.keyboard.type('VIP');
    await scene.keyboard.press('Enter');
    // While the first save is held, a second Enter must not send another and Escape must not close
    // the row.
    await scene.keyboard.press('Enter');
    await scene.keyboard.press('Escape');
    const off = ['Add tag', 'Edit Staff family', 'Save', 'Cancel'].map(name => scene.getByRole('button', { name, exact: true }));
    expect(await Promise.all(off.map(button => button.isDisabled()))).toEqual([true, true, true, true]);
    expect([(await scene.calls('saveTag')).length, (await rowNames(scene))[1]]).toEqual([1, 'New tag']);
    // The server answered and rejected the values, so the row stays open with the text for the
    // user to correct.
    await scene.refuse('saveTag', 'INVALID_REQUEST');
    expect([await scene.getByLabel('Name').inputValue(), await problems(scene)]).toEqual([
      'VIP',
      ['That was not accepted. Check what you entered and try again.'],
    ]);
  });

  test('if a save can’t reach the server, the row closes and the list can’t be edited', async () => {
    const scene = await openScene('records/kit/List');
    await scene.hold('saveTag');
    await press(scene, 'Edit Staff family');
    await scene.keyboard.type('x');
    await scene.keyboard.press('Enter');
    await scene.refuse('saveTag', 'OFFLINE');
    // Here the row closes and the draft is reported as gone, unlike after a rejected save, where
    // the input is kept.
    expect([await scene.getByLabel('Name').count(), await problems(scene), await lastDraft(scene)]).toEqual([0, [OFF], false]);
    expect(await scene.getByRole('button', { name: 'Add tag' }).isDisabled()).toBe(true);
  });
});
