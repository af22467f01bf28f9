/*
 * Takes a computer from its activation to its first login against a demo lab, with a wrong code
 * and a wrong password on the way. Then it closes the application, stops the server, and starts
 * the application again on the same user data folder. What works offline can therefore come only
 * from what the first run left in that folder.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { DEMO_PASSWORD } from '../lab-server/src/demo/index.ts';
import { type Application, startApplication } from './application.ts';
import { logIn, openDemoLab } from './at-work.ts';
import { filesHolding } from './files-holding.ts';

const isIn = (page: Page) => page.getByRole('button', { name: 'Meera Chirakkal' }).waitFor();

it('leads from the activation code to the screens, and then works without the server', async () => {
  const lab = await openDemoLab();
  let app: Application = await startApplication({ config: { serverUrl: lab.url } });
  // The code is typed without a click, so the right field must already have the focus.
  await app.page.getByRole('heading', { name: 'Activate this computer' }).waitFor();
  await app.page.keyboard.type('not-the-code');
  await app.page.keyboard.press('Tab');
  await app.page.keyboard.type('Front desk');
  await app.page.keyboard.press('Enter');
  await app.page.getByText('That code is not valid or has expired.').waitFor();
  // Only the code is filled in again, so the name typed before must have survived the refusal.
  await app.page.getByLabel('Activation code').fill(lab.code);
  await app.page.keyboard.press('Enter');

  await app.page.getByRole('heading', { name: 'Log in' }).waitFor();
  expect(await app.page.locator('body').innerText()).toContain('Kayal Diagnostics');
  await logIn(app.page, 'meera', 'not her password');
  await app.page.getByText('That username or password is not right.').waitFor();
  await logIn(app.page, 'meera');
  await isIn(app.page);

  await app.close();
  expect(filesHolding(app.userData, DEMO_PASSWORD)).toEqual([]);
  await lab.close();
  app = await startApplication({ userData: app.userData });
  await app.page.getByText('Offline. People who have logged in on this computer before can still log in.').waitFor();
  // Suresh has not logged in on this computer, so he is refused, while Meera gets in again.
  await logIn(app.page, 'suresh');
  await app.page.getByText('The first login on a computer must be online.').waitFor();
  await logIn(app.page, 'meera');
  await isIn(app.page);
  await app.close();
});
