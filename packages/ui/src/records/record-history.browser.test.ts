/*
 * Opens a record's history in a browser and controls the answers to `listAudit`, to check paging,
 * a failed page and closing.
 */
import { expect, test } from 'vitest';
import { auditEntry, idOf } from '../../page/made-up-lab.ts';
import { openScene } from '../../test/scene.ts';

test('"Show more" loads the next page of a history, and the entries stay if that fails', async () => {
  const scene = await openScene('records/record-history/ThirdColumn');
  const entries = scene.getByRole('region', { name: 'History of Haemoglobin' }).getByRole('listitem');
  await entries.nth(1).waitFor();
  expect(await entries.first().innerText()).toContain('Price: ₹600 → ₹650');
  // While the request is held, the button stays busy and can be checked.
  await scene.hold('listAudit');
  const more = scene.getByRole('button', { name: 'Show more' });
  await more.click();
  expect(await scene.getByRole('button', { name: 'Reading…' }).isDisabled()).toBe(true);
  // A refused page leaves the entries and the cursor as they were, so the next click asks for the
  // same page.
  await scene.refuse('listAudit', 'FORBIDDEN');
  expect([await entries.count(), await scene.getByRole('alert').innerText()]).toEqual([
    2,
    'You don’t have permission to do that. Ask an administrator.',
  ]);
  await more.click();
  // The new entry joins the two shown, the null cursor removes the button, and the new read has
  // cleared the error.
  await scene.answer('listAudit', { entries: [auditEntry(3)], nextCursor: null });
  expect([await entries.count(), await more.count(), await scene.getByRole('alert').count()]).toEqual([3, 0, 0]);
  expect((await scene.calls('listAudit')).at(-1)).toEqual([{ about: idOf(50), limit: 25, cursor: 'next' }]);
});

test('the column’s own content is hidden while the history is open', async () => {
  const scene = await openScene('records/record-history/ThirdColumn');
  const own = scene.getByText('The third column’s own parts.');
  // `WithHistory` hides this content but keeps it mounted, so it is found yet not visible.
  expect(await own.isVisible()).toBe(false);
  await scene.getByRole('button', { name: 'Close' }).click();
  expect(await own.isVisible()).toBe(true);
});
