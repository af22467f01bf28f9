/*
 * Tests the activation screen with held requests, so the test decides when and how each one ends.
 */
import { expect, test } from 'vitest';
import { openScene } from '../../test/scene.ts';

test('a new computer is activated once, and spaces around the typed code and name are removed', async () => {
  const scene = await openScene('start/NewComputer', { held: ['activate'] });
  await scene.getByText('https://sync.kayal.example:8443/lab', { exact: true }).waitFor();
  // Typed without choosing a field first, so the code field must already have the focus.
  await scene.keyboard.type(' 7F3A09C2D1 ');
  await scene.getByLabel('Computer name').fill('Front desk 1 ');
  // Submits the form twice before the page can be drawn again.
  await scene.evaluate(() => {
    for (const _ of [1, 2]) document.querySelector('form')?.requestSubmit();
  });
  await scene.refuse('activate', 'INVALID_LAB_COMPUTER_ACTIVATION_CODE');
  expect(await scene.getByRole('alert').innerText()).toBe(
    'That code is not valid or has expired. Ask your administrator for a new one.',
  );
  // The field keeps the text as it was typed, because only the request gets the trimmed code.
  expect(await scene.getByLabel('Activation code').inputValue()).toBe(' 7F3A09C2D1 ');
  // A single call shows that the second submit was ignored while the first was still waiting.
  expect(await scene.calls('activate')).toEqual([['7F3A09C2D1', 'Front desk 1']]);

  // Held before the second try, so that the test can choose the status that the application reads
  // after activation.
  await scene.hold('startup');
  await scene.getByRole('button', { name: 'Activate' }).click();
  await scene.answer('activate', undefined);
  await scene.answer('startup', { status: 'database-too-new' });
  await scene.getByRole('heading', { name: 'Update required' }).waitFor();
});
