/*
 * Checks the page parts in a browser, on the specimens that `openKit('frames')` opens: where
 * `Page` puts its header, what Esc does, when `SaveBar` enables its buttons, and which shortcuts
 * `KeyBar` lists. Each test opens the kit itself and finds elements mainly by role and accessible
 * name, so a changed label breaks a test just as changed behaviour does. Steps within a test build
 * on the state left by the steps before.
 */
import { expect, test } from 'vitest';
import { openKit } from '../../test/kit.ts';

test('a page inside a frame draws its header in the bar of the frame, and keeps its toolbar', async () => {
  const kit = await openKit('frames');
  const [own, framed] = [kit.specimen('Page'), kit.specimen('Page in the shell’s bar')];
  const bar = framed.getByRole('region', { name: 'Bar' });
  const size = async (part: typeof own) => (await part.getByRole('heading', { name: 'Day book' }).boundingBox())?.height;
  // Both headings stay in the document. The framed one has the class `sr-only`, which shrinks it
  // to one pixel.
  expect([await size(own), await size(framed)]).toEqual([24, 1]);
  for (const inBar of [
    bar.getByText('84 entries'),
    bar.getByRole('button', { name: 'Export' }),
    bar.getByTitle('Back to the reports'),
  ]) {
    expect(await inBar.isVisible()).toBe(true);
  }
  // With `toolbarInSlot` false, the toolbar gets a row inside the page, so the search box is in
  // the specimen but not in the bar.
  expect([await bar.getByRole('searchbox').count(), await framed.getByRole('searchbox').count()]).toEqual([0, 1]);
  expect(await own.getByRole('button', { name: 'Back to the reports' }).getAttribute('title')).toBe('Back to the reports (Esc)');
});

test('Esc goes up one level once, but not while held, in a dialog, or if the screen is hidden', async () => {
  const kit = await openKit('frames');
  const reported = kit.specimen('Detail crumb').getByRole('status');
  await kit.keyboard.down('Escape');
  // A second `down` without an `up` between them counts as the auto-repeat of a held key.
  await kit.keyboard.down('Escape');
  await kit.keyboard.up('Escape');
  expect(await reported.innerText()).toBe('Reported: "up"');
  await kit.getByRole('button', { name: 'Ask' }).click();
  await kit.keyboard.press('Escape');
  expect([await kit.getByRole('dialog').count(), await reported.innerText()]).toEqual([0, 'Reported: "up"']);
  const crumb = await kit.specimen('Detail crumb').elementHandle();
  await crumb?.evaluate(screen => screen.setAttribute('hidden', ''));
  await kit.keyboard.press('Escape');
  // `getByRole` skips hidden elements, so the status can be read only once the screen is displayed
  // again.
  await crumb?.evaluate(screen => screen.removeAttribute('hidden'));
  expect(await reported.innerText()).toBe('Reported: "up"');
});

test('a save bar is enabled by a change in its form, and submits the form', async () => {
  const kit = await openKit('frames');
  const pane = kit.specimen('Detail pane');
  const enabled = () =>
    Promise.all(['Save', 'Discard changes'].map(name => pane.getByRole('button', { name, exact: true }).isEnabled()));
  // An existing record without changes has nothing to save or discard, so both buttons start
  // disabled.
  expect(await enabled()).toEqual([false, false]);
  await pane.getByLabel('Client name').fill('City Clinic');
  expect(await enabled()).toEqual([true, true]);
  await pane.getByRole('button', { name: 'Save', exact: true }).click();
  expect([await pane.getByRole('heading', { level: 2 }).last().innerText(), await enabled()]).toEqual([
    'City Clinic',
    [false, false],
  ]);
});

test('the key bar of the frame shows the shortcuts of the visible screen, even if that screen is scrolled', async () => {
  const kit = await openKit('frames');
  const strip = kit.getByRole('region', { name: 'Key strip' });
  // `useShown` starts with true, so the hidden screen's list can appear until the observer
  // reports. Counting before it is gone would find two lists.
  await strip.getByText('Work on Worklist').waitFor({ state: 'detached' });
  expect(await strip.getByRole('list').allInnerTexts()).toEqual(['F9Work on Invoices']);
  await kit.getByRole('button', { name: 'Show Worklist' }).click();
  await strip.getByText('Work on Invoices').waitFor({ state: 'detached' });
  expect(await strip.getByRole('list').allInnerTexts()).toEqual(['RWork on Worklist']);
  // Without a slot, `KeyBar` draws its list in place.
  expect(await kit.specimen('Keys on their own').getByRole('list').count()).toBe(1);
});
