/*
 * Runs the audit log screen in a browser against made-up answers. `hold` keeps `listAudit`
 * requests waiting, so a test can look at the screen in between and then settle them with `answer`
 * or `refuse`. `calls` gives the arguments of the requests, which show whether the right filter
 * and cursor were sent.
 */
import { expect, test } from 'vitest';
import { auditEntry, idOf } from '../../page/made-up-lab.ts';
import { lookUp, openScene, type SceneWindow } from '../../test/scene.ts';

const button = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true });
const rows = (scene: SceneWindow) => scene.getByRole('table', { name: 'Audit entries' }).getByRole('row');
/**
 * The query of the latest request, or undefined if there has been none.
 */
const lastQuery = async (scene: SceneWindow) => (await scene.calls('listAudit')).at(-1)?.[0];

test('scrolling to the end loads the next page once, and a new filter discards a page that is still loading', async () => {
  const scene = await openScene('audit/log/Log');
  await scene.getByText('50 entries · more as you scroll').waitFor();
  await scene.hold('listAudit');
  const last = rows(scene).last();
  await last.scrollIntoViewIfNeeded();
  await scene.getByText('50 entries · loading more…').waitFor();
  // Leaves the end of the list and returns to it while the page is still held. This must not send
  // a second request with a cursor.
  await rows(scene).first().scrollIntoViewIfNeeded();
  await last.scrollIntoViewIfNeeded();
  expect((await scene.calls('listAudit')).filter(([query]) => JSON.stringify(query).includes('cursor'))).toHaveLength(1);
  expect(await lastQuery(scene)).toMatchObject({ cursor: 'next' });

  // Two requests now wait. The first answer belongs to the old page and is dropped, so the count
  // stays at 50 instead of growing by entry 98. The second belongs to the new filter and empties
  // the list.
  await scene.getByLabel('What', { exact: true }).selectOption({ label: 'Failed login' });
  await scene.answer('listAudit', { entries: [auditEntry(98)], nextCursor: null });
  await scene.getByText('50 entries').waitFor();
  await scene.answer('listAudit', { entries: [], nextCursor: null });
  await scene.getByRole('cell', { name: 'Nothing matches.' }).waitFor();
});

test('the log can be filtered by a person and by a record, and each filter can be removed', async () => {
  const scene = await openScene('audit/log/Log');
  const card = scene.getByRole('region', { name: 'Audit entry card' });
  // The server doesn't know this person's name, but the log can still be filtered by their id.
  await scene
    .getByRole('row', { name: /Deactivated a staff member/ })
    .getByText('Deactivated')
    .click();
  await lookUp(scene);
  await card.getByRole('button', { name: 'Only Someone this server doesn’t know' }).press('Enter');
  await button(scene, 'Everyone').waitFor();
  expect(await lastQuery(scene)).toMatchObject({ actorId: idOf(1) });
  await button(scene, 'Everyone').click();
  await card.getByRole('button', { name: 'Only this record' }).press('Enter');
  await scene.getByText('Only this staff member').waitFor();
  await button(scene, 'All records').click();
  // Removing the single record keeps its type as a filter, so `targetType` stays while `targetId`
  // goes. Only choosing "Any" removes the type too.
  expect(await lastQuery(scene)).toMatchObject({ targetType: 'staff' });
  expect(await lastQuery(scene)).not.toHaveProperty('targetId');
  await scene.getByLabel('Record type').selectOption({ label: 'Any' });
  // Polls because the latest recorded request may still be the one from before the choice.
  await expect.poll(() => lastQuery(scene)).not.toHaveProperty('targetType');
});

test('after a button in a row has filtered the log, the first row of the new list has the focus', async () => {
  const scene = await openScene('audit/log/Log');
  await rows(scene).getByRole('button', { name: 'Only Meera Nair' }).first().press('Enter');
  await button(scene, 'Everyone').waitFor();
  // Row 0 holds the column headings, so the first entry is row 1.
  const focused = () =>
    rows(scene)
      .nth(1)
      .evaluate(row => row === document.activeElement);
  await expect.poll(focused).toBe(true);
});

test('if loading fails, the screen shows why, keeps the last entries, and offers to try again', async () => {
  const scene = await openScene('audit/log/Log');
  await scene.getByText('50 entries · more as you scroll').waitFor();
  await scene.hold('listAudit');
  await scene.getByLabel('Record type').selectOption({ label: 'Patient' });
  await scene.refuse('listAudit', 'NOT_FOUND');
  await scene.getByText('The audit log could not be shown. Try again.').waitFor();
  // The 50 entries loaded earlier plus the heading row.
  expect(await rows(scene).count()).toBe(51);
  await button(scene, 'Try again').click();
  await scene.answer('listAudit', { entries: [auditEntry(98)], nextCursor: null });
  await scene.getByText('1 entry', { exact: true }).waitFor();
  expect(await button(scene, 'Try again').count()).toBe(0);
});

test('after a filter was chosen, neither the end of the old list nor “Try again” loads entries without it', async () => {
  const scene = await openScene('audit/log/Log');
  await scene.getByText('50 entries · more as you scroll').waitFor();
  await scene.hold('listAudit');
  await scene.getByLabel('Record type').selectOption({ label: 'Patient' });
  await scene.refuse('listAudit', 'OFFLINE');
  // The rows still belong to the unfiltered list, whose next page had a cursor. Reaching their end
  // must not send that cursor, so the latest request remains the one for patients.
  await rows(scene).last().scrollIntoViewIfNeeded();
  await lookUp(scene);
  expect(await lastQuery(scene)).toMatchObject({ targetType: 'patient' });
  expect(await lastQuery(scene)).not.toHaveProperty('cursor');
  // The exact text shows that the footer no longer promises more entries on scrolling.
  await scene.getByText('50 entries', { exact: true }).waitFor();

  await button(scene, 'Try again').waitFor();
  await scene.getByLabel('Record type').selectOption({ label: 'Staff' });
  // The request for staff is still held here, so the button must go as soon as the filter changes,
  // not when the answer arrives.
  expect(await button(scene, 'Try again').count()).toBe(0);
});
