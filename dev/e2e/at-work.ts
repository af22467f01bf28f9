// Opens the real application on its own demo lab, with a logged-in user. Most tests of the screens begin with this.
import { setTimeout as wait } from 'node:timers/promises';
import type { Bridge } from '@orvane/requests';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { addDemoHistory } from '../demo-lab/past.ts';
import { activationCode, DEMO_PASSWORD, demoSetup } from '../lab-server/src/demo/index.ts';
import { type FirstSetup, type LabServer, startLabServer } from '../lab-server/src/index.ts';
import { type Application, startApplication } from './application.ts';

const CODE = 'E2E-TEST';
const FIRST_COPY_ATTEMPT_MS = 20;

const open = new Set<LabServer>();

/** Closes all lab servers that the automated tests of a file have started. */
export async function closeLabs(): Promise<void> {
  await Promise.all([...open].map(server => server.close()));
  open.clear();
}

interface DemoLabOptions {
  /** Adds made-up data for the past days and months, such as invoices, results and expenses. This takes some seconds. */
  withPastDays?: boolean;
  /** The setup of another lab, to be used instead of the demo lab. */
  setup?: () => FirstSetup;
}

const offerCode = ({ lab }: LabServer, invoiceCode: string) =>
  lab.set('activationCodes', [activationCode(CODE, invoiceCode, new Date(Date.now() + 3_600_000).toISOString())]);

/**
 * Starts the server of a demo lab in the automated test's own process, so that the test can delay and refuse the server's
 * responses.
 */
export async function openDemoLab({
  withPastDays = false,
  setup = demoSetup,
}: DemoLabOptions = {}): Promise<LabServer & { code: string }> {
  const server = await startLabServer({ file: null, setup });
  open.add(server);
  if (withPastDays) await addDemoHistory(server);
  offerCode(server, 'E');
  const close = () => {
    open.delete(server);
    return server.close();
  };
  return { ...server, close, code: CODE };
}

/** Sends a request from the page to the back end, without using the page's buttons and forms. */
export const ask = <Name extends keyof Bridge>(
  page: Page,
  name: Name,
  ...args: Parameters<Bridge[Name]>
): ReturnType<Bridge[Name]> => page.evaluate(`orvane.${name}(...${JSON.stringify(args)})`) as ReturnType<Bridge[Name]>;

/**
 * Delays all responses from the back end to the page by this many milliseconds, until the page is reloaded. Locking and logging out
 * reload it.
 */
export const answerLate = (page: Page, ms: number): Promise<void> =>
  // Each response arrives as an event whose random name begins with "answer-".
  page.evaluate(`{
    const { dispatchEvent } = window;
    window.dispatchEvent = event => {
      if (!event.type.startsWith('answer-')) return dispatchEvent.call(window, event);
      setTimeout(() => dispatchEvent.call(window, event), ${ms});
      return true;
    };
  }`);

export interface AtWork extends Application {
  server: LabServer;
}

interface AtWorkOptions extends DemoLabOptions {
  env?: NodeJS.ProcessEnv;
}

/** Opens the application for a logged-in user of the demo lab. This takes some seconds, so call it once in each test file. */
export async function openAtWork(username: string, { env, ...lab }: AtWorkOptions = {}): Promise<AtWork> {
  return openComputerOf(await openDemoLab(lab), username, env);
}

/** Starts the application a second time, as another computer of the same lab, and logs in a user there. */
export async function openBeside({ server }: AtWork, username: string): Promise<AtWork> {
  offerCode(server, 'F');
  return openComputerOf(server, username);
}

async function openComputerOf(server: LabServer, username: string, env: NodeJS.ProcessEnv = {}): Promise<AtWork> {
  const app = await startApplication({ config: { serverUrl: server.url }, env });
  await ask(app.page, 'activate', CODE, 'Front desk');
  while ((await ask(app.page, 'syncStatus')).firstSync) await wait(FIRST_COPY_ATTEMPT_MS);
  await ask(app.page, 'login', username, DEMO_PASSWORD);
  await app.page.reload();
  return { ...app, server };
}

export async function logIn(page: Page, username: string, password = DEMO_PASSWORD): Promise<void> {
  await page.getByLabel('Username').fill(username);
  await page.getByRole('textbox', { name: 'Password' }).fill(password);
  await page.keyboard.press('Enter');
}

/** Logs the current user out. `name` is the user's name, as the window shows it. */
export async function logOut(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name, exact: true }).click();
  await page.getByRole('menuitem', { name: 'Log out' }).click();
  await page.getByRole('heading', { name: 'Log in' }).waitFor();
}

/** Waits a moment, since the program ignores keys that are pressed before the user could see a new question. */
export const lookUp = (page: Page) => page.waitForTimeout(600);

/** Refreshes a list, and waits until it is shown again with its open record. */
export async function refreshList(page: Page): Promise<void> {
  const before = await page.locator('[data-mailbox]').elementHandle();
  await page.keyboard.press('F5');
  await before?.waitForElementState('hidden');
  await page.locator('[data-row][aria-current]').waitFor();
}

export const everythingSent = (page: Page) => expect.poll(async () => (await ask(page, 'syncStatus')).pending).toBe(0);
