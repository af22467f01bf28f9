// Measures how long Home takes to appear after a login. It uses the real window and the demo lab's manager, who sees every part
// of Home.
import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { BACK_END_SCRIPT, buildApplication } from '../build.ts';
import { openFrontDesk } from '../demo-lab/front-desk.ts';
import { PATIENTS } from '../demo-lab/people.ts';
import { driveWindow } from '../driven-window.ts';
import { openOwnKeyStore } from '../key-store.ts';
import { activationCode, DEMO_PASSWORD, demoSetup } from '../lab-server/src/demo/index.ts';
import { type LabServer, startLabServer } from '../lab-server/src/index.ts';
import type { Row, Sides } from './row.ts';

const CODE = 'BENCH';

/**
 * `prepareHome` can be named here because function declarations are hoisted. The scripts in the
 * constants further down are read only when it runs, after the whole module has loaded.
 */
export const rows: Row[] = [
  { name: 'login to Home fully drawn / the answers of its requests alone', aim: 1.5, runs: 15, prepare: prepareHome },
];

async function prepareHome(): Promise<Sides> {
  await buildApplication();
  const server = await startLabServer({ file: null, setup: demoSetup });
  // The invoices must be on the server before the application is activated and measured, because
  // the application starts with a new folder that contains only its configuration.
  await fillToday(server);
  // The time passed with the code is one hour ahead (3,600,000 ms). The same `CODE` is used for
  // the activation below.
  server.lab.set('activationCodes', [activationCode(CODE, 'E', new Date(Date.now() + 3_600_000).toISOString())]);

  const userData = mkdtempSync(join(tmpdir(), 'orvane-bench-'));
  // Written before the process starts, so that the server's address is already there when the
  // application looks for its configuration.
  writeFileSync(join(userData, 'lab-config.json'), JSON.stringify({ serverUrl: server.url }));
  const env = { ...process.env, ORVANE_USER_DATA: userData, ORVANE_DEBUG_PORT: '0' };
  // The bus address comes after the copied environment and so replaces the one of the user's own
  // session.
  const application = spawn(process.execPath, [BACK_END_SCRIPT], {
    env: { ...env, DBUS_SESSION_BUS_ADDRESS: await openOwnKeyStore(userData) },
  });
  // Listens right after the start, so an early exit isn't missed. If the application has already
  // ended when `close` runs, waiting for this promise returns at once.
  const ended = new Promise(resolve => application.on('exit', resolve));
  const { page } = await driveWindow(join(userData, 'window'));
  await page.evaluate(`orvane.activate('${CODE}', 'Front desk')`);
  // The page was loaded before the activation, so it is loaded again to start as an activated
  // computer.
  await page.reload();
  return {
    ours: () => timeToHome(page),
    // This script has no login of its own. It uses the session of the page, which `timeToHome`
    // leaves logged in.
    floor: () => page.evaluate(ANSWERS_ALONE),
    // Waits for the process to end before it closes the server and deletes the folder, since a
    // running application could still write there. The retries cover files that stay busy for a
    // moment after the exit.
    async close() {
      application.kill('SIGTERM');
      await ended;
      await server.close();
      rmSync(userData, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
    },
  };
}

/** Fills today with a busy day's work: 350 invoices with five tests each. */
async function fillToday(server: LabServer): Promise<void> {
  // Uses the real clock, because Home shows the current day and `ANSWERS_ALONE` asks for today's
  // figures too.
  const desk = await openFrontDesk(server, { now: () => new Date() });
  // The number of invoices depends on the length of `PATIENTS`: 14 people in 25 rounds give 350.
  for (let round = 0; round < 25; round++) {
    for (const { name } of PATIENTS) {
      await desk.visit({ name, minute: 0, items: ['CBC', 'LFT', 'RFT', 'TFT', 'LIPID'], fate: 'waiting' }, 0).take();
    }
  }
  // Runs the synchronization before the desk closes, so that its work gets to the server.
  await desk.sync.runOnce();
  await desk.close();
}

/**
 * Measures the time from the login until Home shows all its numbers and charts. Home is ready when nothing changes for half a
 * second. This half second isn't part of the result.
 */
const HOME_DRAWN = `(async () => {
  const frame = () => new Promise(requestAnimationFrame);
  const password = document.querySelector('input[type=password]');
  while (password.isConnected) await frame();
  const loggedInAt = performance.now();
  let changedAt = loggedInAt;
  const main = document.querySelector('main');
  const isReading = () => main.textContent.includes('Reading…') || !main.querySelector('[role=img]');
  const watch = new MutationObserver(() => requestAnimationFrame(() => { changedAt = performance.now(); }));
  watch.observe(main, { subtree: true, childList: true, characterData: true, attributes: true });
  while (isReading() || performance.now() < changedAt + 500) await frame();
  watch.disconnect();
  return changedAt - loggedInAt;
})()`;

async function timeToHome(page: Page): Promise<number> {
  const lock = page.getByRole('button', { name: 'Lock' });
  // After the first run the manager is still logged in, so each later run has to log out first.
  // `isVisible` answers at once and doesn't wait for the button.
  if (await lock.isVisible()) {
    await page.getByRole('button', { name: 'Anjali Varkala' }).click();
    await page.getByRole('menuitem', { name: 'Log out' }).click();
  }
  await page.getByLabel('Username').fill('anjali');
  await page.getByRole('textbox', { name: 'Password' }).fill(DEMO_PASSWORD);
  // Started before Enter and deliberately not awaited here. The script must find the password
  // field while it is still on the page, and it finishes only after the login that the key starts.
  // Its clock starts when that field disappears, so typing and checking the password aren't
  // counted.
  const drawn = page.evaluate<number>(HOME_DRAWN);
  await page.keyboard.press('Enter');
  return drawn;
}

/**
 * Sends the requests that Home needs for a manager, without showing anything. Returns the time until all responses have arrived.
 */
const ANSWERS_ALONE = `(async () => {
  const start = performance.now();
  const { timeZone } = await orvane.counterLimits();
  const today = new Intl.DateTimeFormat('en-CA', { timeZone }).format();
  const dayBefore = days => new Date(Date.parse(today) - days * 86400000).toISOString().slice(0, 10);
  const sales = day => orvane.salesSummary({ from: day, to: day, groupBy: 'none' });
  await Promise.all([
    ...['workInvoiceList', 'openWorkInvoices', 'pendingCatalogTestUpdateReviewCount', 'listDiscountRequests', 'toCollect',
      'listFlags', 'getSettings', 'listPatientInvoiceReportSignatories', 'getReportSetup', 'getInvoicingSetup', 'listCatalogTests',
      'listEquipment', 'listStaff', 'listLabComputers'].map(name => orvane[name]()),
    orvane.worklist({}),
    orvane.cashMismatches({ from: today, to: today }),
    orvane.turnaround({ from: today, to: today }),
    ...Array.from({ length: 14 }, (_, days) => sales(dayBefore(days))),
  ]);
  return performance.now() - start;
})()`;
