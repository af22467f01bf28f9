// The real application on a demo lab of its own, with someone at work in it: where most tests of the screens begin.
import { setTimeout as wait } from 'node:timers/promises';
import type { Bridge } from '@orvane/requests';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { givePast } from '../demo-lab/past.ts';
import { activationCode, DEMO_PASSWORD, demoSetup } from '../lab-server/src/demo/index.ts';
import { type FirstSetup, type LabServer, startLabServer } from '../lab-server/src/index.ts';
import { type Application, startApplication } from './application.ts';

const CODE = 'E2E-TEST';
const FIRST_COPY_ATTEMPT_MS = 20;

const open = new Set<LabServer>();

/** Closes all labs that a test file opened. */
export async function closeLabs(): Promise<void> {
  await Promise.all([...open].map(server => server.close()));
  open.clear();
}

interface DemoLabOptions {
  /** Gives the lab its months of office work and its last days of invoices and results, which takes some seconds. */
  withPastDays?: boolean;
  /** Another lab than the demo lab. */
  setup?: () => FirstSetup;
}

const offerCode = ({ lab }: LabServer, invoiceCode: string) =>
  lab.set('activationCodes', [activationCode(CODE, invoiceCode, new Date(Date.now() + 3_600_000).toISOString())]);

/** A demo lab in the test's own process, which can hold back and refuse what is asked of it. */
export async function openDemoLab({
  withPastDays = false,
  setup = demoSetup,
}: DemoLabOptions = {}): Promise<LabServer & { code: string }> {
  const server = await startLabServer({ file: null, setup });
  open.add(server);
  if (withPastDays) await givePast(server);
  offerCode(server, 'E');
  const close = () => {
    open.delete(server);
    return server.close();
  };
  return { ...server, close, code: CODE };
}

/** Asks the back end as the page does, past its screens. */
export const ask = <Name extends keyof Bridge>(
  page: Page,
  name: Name,
  ...args: Parameters<Bridge[Name]>
): ReturnType<Bridge[Name]> => page.evaluate(`orvane.${name}(...${JSON.stringify(args)})`) as ReturnType<Bridge[Name]>;

export interface AtWork extends Application {
  server: LabServer;
}

interface AtWorkOptions extends DemoLabOptions {
  env?: NodeJS.ProcessEnv;
}

/**
 * Opens the window for someone of the demo lab, with this computer enrolled and its first copy made. Once for each test file,
 * in `beforeAll` or at its top: it takes some seconds.
 */
export async function openAtWork(username: string, { env, ...lab }: AtWorkOptions = {}): Promise<AtWork> {
  return openComputerOf(await openDemoLab(lab), username, env);
}

/** Another window of the same lab, on a computer of its own. */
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

/** Types a login into the window's own form. */
export async function logIn(page: Page, username: string, password = DEMO_PASSWORD): Promise<void> {
  await page.getByLabel('Username').fill(username);
  await page.getByRole('textbox', { name: 'Password' }).fill(password);
  await page.keyboard.press('Enter');
}

/** `name` is whoever is in. */
export async function logOut(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name, exact: true }).click();
  await page.getByRole('menuitem', { name: 'Log out' }).click();
  await page.getByRole('heading', { name: 'Log in' }).waitFor();
}

/** What has just come up takes no press that was made before it could be seen. */
export const lookUp = (page: Page) => page.waitForTimeout(600);

/** Refreshes a list, and waits until it stands there anew with its open record. */
export async function refreshList(page: Page): Promise<void> {
  const before = await page.locator('[data-mailbox]').elementHandle();
  await page.keyboard.press('F5');
  await before?.waitForElementState('hidden');
  await page.locator('[data-row][aria-current]').waitFor();
}

/** Settles once nothing waits here to be sent. */
export const everythingSent = (page: Page) => expect.poll(async () => (await ask(page, 'syncStatus')).pending).toBe(0);
