/*
 * Lets two computers register, edit, sync and settle patients at random against one lab server,
 * over a connection that loses requests. Each run first takes 20 random steps with faults, then
 * syncs and settles without faults until nothing is left, and finally compares both stores with
 * the server's log. The server and the computers are kept for all runs, while `random`, `isFaulty`
 * and the list of patients are set anew for each.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { DEMO_PASSWORD, demoId, demoSetup } from '../../../dev/lab-server/src/demo/index.ts';
import { type LabServer, startLabServer } from '../../../dev/lab-server/src/index.ts';
import { aPatient } from '../../../packages/application/test/a-patient.ts';
import { setUpTestComputer, type TestComputer } from './test/enrol.ts';
import { seededRandom } from './test/random.ts';

/** How often the test is repeated, each time with other random numbers. */
const RUNS = 30;
const MANAGER = demoId('staff', 'anjali');
/** A former employee, so the server refuses their changes of patients. */
const GONE = demoId('staff', 'suresh');
const MAY_SETTLE = ['sync-conflicts.resolve', 'patients.write'];

let server: LabServer;
let computers: [TestComputer, TestComputer];
/**
 * Every random choice in the steps must go through this variable, which each run replaces with a
 * seeded generator. A direct `Math.random()` would make a failure impossible to repeat.
 */
let random = Math.random;
let isFaulty = false;

/** Sends a request, and sometimes loses the request or its response. */
async function unreliable(url: URL, init?: RequestInit): Promise<Response> {
  if (isFaulty && random() < 0.2) throw new Error('The request was lost');
  const answer = await fetch(url, init);
  // Here the server has already handled the request, so the computer may send again what was
  // already accepted. Of 100 requests, about 20 are lost before sending and 16 after it.
  if (!isFaulty || random() > 0.2) return answer;
  await answer.body?.cancel();
  throw new Error('The answer was lost');
}

beforeAll(async () => {
  server = await startLabServer({ file: null, setup: demoSetup });
  computers = [await setUpTestComputer(server, { fetch: unreliable }), await setUpTestComputer(server, { fetch: unreliable })];
  for (const { session } of computers) await session.login('anjali', DEMO_PASSWORD);
  const deactivatedAt = server.lab.now();
  const { people } = server.lab.company;
  server.lab.change({ people: people.map(person => (person.id === GONE ? { ...person, deactivatedAt } : person)) });
  for (const { sync } of computers) await sync.runOnce();
});
afterAll(async () => {
  for (const computer of computers) await computer.close();
  await server.close();
});

const typed = () => aPatient({ name: `Asha ${random()}` });
const someone = () => (random() < 0.3 ? GONE : MANAGER);

async function edit({ store, updatePatientDetails, as }: TestComputer, patientId: string): Promise<void> {
  // The held version may be outdated, because the other computer may have changed the patient
  // since the last sync. This is how conflicts arise. A patient that hasn't reached this computer
  // yet is skipped.
  const held = store.tx.patients.findById(patientId);
  if (held) await updatePatientDetails.execute(await as(someone()), patientId, { version: held.version, details: held }, typed());
}

/** Settles one change, after reading the server's version as a person does. Returns false if there was none. */
async function settle({ as, conflicts }: TestComputer): Promise<boolean> {
  const person = await as(MANAGER);
  const open = (await conflicts.list(person, MAY_SETTLE)).filter(item => 'waiting' in item && !item.waiting);
  // If nothing is open, the index is 0 and the item undefined.
  const item = open[Math.floor(random() * open.length)];
  if (!item) return false;
  const current = await conflicts.current(person, MAY_SETTLE, item.id);
  const expected = current && { version: current.state.version, details: current.state };
  const choice = random() < 0.5 ? 'keep-current' : 'apply-mine';
  await conflicts.execute(person, item.id, choice, { permissions: MAY_SETTLE, expected });
  return true;
}

/**
 * Two people change the same patients while requests are lost. Every conflict can be settled, and both then see the same
 * patients.
 */
test('every change of a patient can be settled, and both computers and the server then have the same patient', {
  timeout: 300_000,
}, async () => {
  // A failure names the seed of its own run. If run 7 fails after a start with 1000,
  // `PATIENTS_SEED=1007` uses the same random numbers in the first run.
  const seed = Number(process.env.PATIENTS_SEED ?? Math.floor(Math.random() * 2 ** 31));
  for (let run = 0; run < RUNS; run++) {
    const what = `PATIENTS_SEED=${seed + run}`;
    random = seededRandom(seed + run);
    const patientIds: string[] = [];
    isFaulty = true;
    for (let step = 0; step < 20; step++) {
      const computer = computers[random() < 0.5 ? 0 : 1];
      const patientId = patientIds[Math.floor(random() * patientIds.length)];
      // Once there is a patient, a step registers another in 10% of cases, edits in 45%, syncs in
      // 30%, reopens refused changes in 3% and settles in 12%.
      const kind = random();
      if (!patientId || kind < 0.1) {
        const registered = await computer.registerPatient.execute(await computer.as(someone()), typed());
        patientIds.push(registered.patientId);
      } else if (kind < 0.55) await edit(computer, patientId);
      else if (kind < 0.85) await computer.sync.runOnce();
      // A newer version of the application sends refused changes again.
      else if (kind < 0.88) computer.syncStore.reopenTurnedAway(`newer ${random()}`);
      else await settle(computer).catch(() => {}); // too early, or the server can't be reached
    }

    isFaulty = false;
    // Ends after a round in which neither computer had anything to settle. The limit of 40 rounds
    // turns endless settling into a failure.
    for (let settled = true, rounds = 0; settled; rounds++) {
      expect(rounds, what).toBeLessThan(40);
      settled = false;
      for (const computer of computers) {
        await computer.sync.runOnce();
        // `settle` must come before `||`, or the second computer would be skipped whenever the
        // first had settled something.
        settled = (await settle(computer)) || settled;
        await computer.sync.runOnce();
      }
    }
    for (const { sync, store } of computers) {
      // The second computer synced last, so the first may not have its latest changes yet.
      await sync.runOnce();
      expect(await sync.status(), what).toMatchObject({ pending: 0, conflicts: 0, refused: 0, lastError: null });
      for (const id of patientIds)
        expect(store.tx.patients.findById(id), what).toEqual(server.lab.log.patient(id)?.state ?? null);
    }
  }
});
