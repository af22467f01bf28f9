// Tests responses that arrive late, mostly after another user has taken over the computer.
import { DomainError } from '@orvane/domain';
import { expect, it, onTestFinished, vi } from 'vitest';
import { demoId } from '../../../dev/lab-server/src/demo/index.ts';
import type { DocumentOutput } from '../pdf/index.ts';
import { openBackEnd } from './test/back-end.ts';
import { createFakeDesktop } from './test/desktop.ts';
import { type Key, openWorkingLab } from './test/working-lab.ts';

/** One request of each kind, and whether its response is still returned if the user was locked out meanwhile. */
const KINDS: [Key, 'kept' | 'dropped'][] = [
  ['syncStatus', 'kept'],
  ['letterheadSpaceGet', 'kept'],
  ['listPatients', 'dropped'],
  ['registerPatient', 'kept'],
  ['listAudit', 'dropped'],
  ['invoicingQuote', 'dropped'],
  ['invoicingPlace', 'kept'],
  ['labTest', 'dropped'],
  ['labCollect', 'kept'],
  ['reportPrint', 'kept'],
  ['financeDrawer', 'dropped'],
  ['financeRecordEntry', 'kept'],
  ['flagsForRecord', 'dropped'],
  ['createLab', 'dropped'],
  ['saveStaff', 'dropped'],
  ['filesSaveTable', 'dropped'],
];

// The second value of each pair in `KINDS` is the expectation: 'kept' stands for the answer 'ok',
// 'dropped' for `NOT_LOGGED_IN`. `Promise.all` returns the answers in the order of `KINDS`,
// however long each request takes.
it('a lock drops responses to reads and those meant only for the user, and keeps responses to changes made here', async () => {
  const { api, ask } = await openWorkingLab();
  // Each `ask` is called at once, without waiting for the one before, so that the requests are
  // already running when the lock comes.
  const running = KINDS.map(async ([key]) => [key, await ask(key)]);
  await api.lock();
  expect(await Promise.all(running)).toEqual(KINDS.map(([key, late]) => [key, late === 'kept' ? 'ok' : 'NOT_LOGGED_IN']));
});

/** Starts a back end with the manager logged in. */
async function openAtWork(documents?: Promise<DocumentOutput>) {
  const backEnd = await openBackEnd(documents);
  onTestFinished(backEnd.close);
  await backEnd.activate();
  await backEnd.login('anjali');
  // Watching starts only after activation and login, so requests answered by then aren't in the
  // list. `pathsAsked` reads the list again on each call, which is why a test can poll it.
  const asked = backEnd.server.traffic.watch();
  return { ...backEnd, pathsAsked: () => asked.map(({ path }) => path) };
}

it.each(['lock', 'logout', 'login'] as const)('a code that is shown only once is shown to nobody after a %s', async how => {
  const { api, login, pathsAsked, server } = await openAtWork();
  // The route is held until `letGo` is called, so the user can be locked out or replaced while the
  // request is still unanswered.
  const letGo = server.traffic.hold('POST /lab-computers/activation-codes');
  const code = api.createLabComputerActivationCode();
  // Without this wait, the lock could come before the server was asked, and the test would no
  // longer cover a late response.
  await expect.poll(pathsAsked).toContain('/lab-computers/activation-codes');
  // In the 'login' case, a second user takes over directly, without a lock or logout in between.
  await (how === 'login' ? login('meera') : api[how]());
  letGo();
  await expect(code).rejects.toThrow(/^NOT_LOGGED_IN$/);
  // The server created the activation code anyway.
  expect(server.lab.setup.activationCodes).toHaveLength(1);
});

it('a note on a flag is never sent under the name of the next user', async () => {
  const { api, core, login, pathsAsked } = await openAtWork();
  const looked = Promise.withResolvers<never>();
  // The lookup on this computer stays pending until the test rejects it, which leaves time to
  // change the user in the middle of the request.
  vi.spyOn(core.flags, 'settle').mockReturnValue(looked.promise);
  const settled = api.settleFlag(demoId('flag', 'held by the server'), 'Counted again');
  await login('suresh');
  // The flag turns out not to be held here only when the next user is already logged in. A request
  // sent to the server from now on could carry that user's name.
  looked.reject(new DomainError('NOT_FOUND', 'Not held here'));
  await expect(settled).rejects.toThrow(/^NOT_LOGGED_IN$/);
  // The login may have caused requests of its own, so only paths below `/flags/` are checked.
  expect(pathsAsked().filter(path => path.startsWith('/flags/'))).toEqual([]);
});

it('the flags stored here are listed if the server doesn’t respond', async () => {
  const { api, server } = await openAtWork();
  // `hold` returns the function that releases the route. Passing it on as cleanup keeps `GET
  // /flags` unanswered until the test is over.
  onTestFinished(server.traffic.hold('GET /flags'));
  expect(await api.listFlags()).toEqual([]);
});

it('a table never shows the name of a user who logged in after it was requested', async () => {
  const desktop = createFakeDesktop();
  onTestFinished(desktop.close);
  // The PDF output is still loading when the export is requested, so the export can't finish
  // before the next user has logged in.
  const loaded = Promise.withResolvers<DocumentOutput>();
  const { api, login } = await openAtWork(loaded.promise);
  const section = { heading: null, columns: [{ label: 'Vendor', align: 'left', weight: 1 } as const], rows: [], totals: null };
  // `stamped` replaces both values with its own, so what the request contains here has no effect
  // on the finished table.
  const made = { generatedAt: '2026-11-10T09:00:00Z', generatedBy: '' };
  const saved = api.exportTablePdf({ title: 'Vendors', subtitle: '', ...made, letterhead: false, sections: [section] }, null);
  await login('suresh');
  loaded.resolve(desktop.output);
  await expect(saved).rejects.toThrow(/^NOT_LOGGED_IN$/);
  // The rejection alone wouldn't prove enough, because a file could have been handed over before
  // the error.
  expect(desktop.given).toEqual([]);
});
