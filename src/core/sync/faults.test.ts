import { type ChildProcess, fork } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { copyFileSync, existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { standingRecords } from '@orvane/application';
import { afterAll, expect, test } from 'vitest';
import { demoSetup } from '../../../dev/lab-server/src/demo/index.ts';
import { type Lab, type LabServer, type Person, startLabServer } from '../../../dev/lab-server/src/index.ts';
import type { TestStore } from '../db/testing.ts';
import type { BackEndSettings, Report, Task } from './test/back-end.ts';
import { digestLabRecords, type LabRecords, missingFrom } from './test/digest-lab-records.ts';
import { enrol, setUpTestComputer } from './test/enrol.ts';
import { seededRandom } from './test/random.ts';
import { startUnreliableProxy } from './test/unreliable-proxy.ts';

/** The labs that are tested at the same time, which takes half as long as one after another. Each run uses new random numbers. */
const LABS = [1, 2];
const ROUNDS = 50;
const ROUNDS_BETWEEN_QUIETS = 25;
/** Longer than the time-out of requests, so that a late request or response can arrive after the client has given up. */
const REQUEST_TIMEOUT_MS = 250;
const LATEST_MS = 350;

const folder = mkdtempSync(join(tmpdir(), 'orvane-faults-'));
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * A computer of the lab. Its back end runs in a separate process, which is killed now and then and starts again on the same
 * database.
 */
class Computer {
  /** Closed records that were removed from this computer. They may be missing until something changes them. */
  readonly letGo = new Set<string>();
  readonly #made: Set<string>;
  readonly #settings: Omit<BackEndSettings, 'seed'>;
  readonly #random: () => number;
  #process: ChildProcess | null = null;
  #killed = false;

  constructor(settings: Omit<BackEndSettings, 'seed'>, random: () => number, made: Set<string>) {
    this.#settings = settings;
    this.#random = random;
    this.#made = made;
  }

  async #start(): Promise<ChildProcess> {
    const settings: BackEndSettings = { ...this.#settings, seed: Math.floor(this.#random() * 2 ** 31) };
    const started = fork(join(import.meta.dirname, 'test/back-end.ts'), [], {
      execArgv: [],
      env: { ...process.env, NODE_COMPILE_CACHE: join(folder, 'compiled') },
    });
    started.on('message', (report: Report) => {
      if (report.kind === 'made') for (const id of report.ids) this.#made.add(id);
      if (report.kind === 'settling') for (const id of report.ids) this.#made.delete(id);
    });
    await this.#answer(started, 'started');
    const ready = this.#answer(started, 'ready');
    started.send(settings);
    await ready;
    return started;
  }

  /** Sends a task to the back end and waits for the result. Returns null if the process was killed meanwhile. */
  async ask(task: Task): Promise<unknown> {
    this.#process ??= await this.#start();
    const answer = this.#answer(this.#process, 'done');
    this.#process.send(task);
    return answer;
  }

  /** Kills the back end without warning, as a power cut would. */
  async end(): Promise<void> {
    const ended = this.#process;
    if (!ended) return;
    this.#killed = true;
    ended.kill('SIGKILL');
    if (ended.exitCode === null && ended.signalCode === null) await once(ended, 'exit');
    this.#process = null;
    this.#killed = false;
  }

  /** Saves a copy of the database, replacing the previous copy. */
  async backUp(): Promise<void> {
    await this.end();
    copyDatabase(this.#settings.file, `${this.#settings.file}.kept`);
  }

  /** Restores the saved copy of the database. Returns false if there is none. */
  async restore(): Promise<boolean> {
    const kept = `${this.#settings.file}.kept`;
    if (!existsSync(kept)) return false;
    await this.end();
    copyDatabase(kept, this.#settings.file);
    return true;
  }

  #answer(from: ChildProcess, kind: 'started' | 'ready' | 'done'): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const settle = (outcome: () => void) => {
        from.off('message', onReport);
        from.off('exit', onExit);
        outcome();
      };
      const onReport = (report: Report) => {
        if (report.kind === 'failed') settle(() => reject(new Error(report.message)));
        if (report.kind === kind) settle(() => resolve('answer' in report ? report.answer : null));
      };
      const onExit = () => settle(() => (this.#killed ? resolve(null) : reject(new Error('The back end ended by itself'))));
      from.on('message', onReport);
      from.on('exit', onExit);
    });
  }
}

/** Copies a database together with its write-ahead log, which holds changes that aren't in the main file yet. */
function copyDatabase(from: string, to: string): void {
  rmSync(`${to}-shm`, { force: true });
  rmSync(`${to}-wal`, { force: true });
  copyFileSync(from, to);
  if (existsSync(`${from}-wal`)) copyFileSync(`${from}-wal`, `${to}-wal`);
}

const CLEAN = { pending: 0, conflicts: 0, refused: 0, turnedAway: [], lastError: null };

async function untilTheyAgree(computers: Computer[]): Promise<void> {
  for (let attempt = 0; attempt < 20; attempt++) {
    const states = [];
    for (const computer of computers) states.push(await computer.ask({ do: 'agree' }));
    if (JSON.stringify(states) === JSON.stringify(computers.map(() => CLEAN))) {
      // Sync again, so that the other computers receive what the last one sent.
      for (const computer of computers) await computer.ask({ do: 'agree' });
      return;
    }
    if (attempt === 19) expect(states).toEqual(computers.map(() => CLEAN));
  }
}

/** The types of records that can change several times. All others are written only once. */
const WITH_A_HISTORY: ReadonlySet<string> = new Set(['patient', 'flag', 'lab-test-chain']);

const idsOnServer = ({ log, audit }: Lab): Set<string> =>
  new Set(JSON.stringify([log.entries, audit]).match(/[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}/g));

/** Checks that the server has each change once, and every change that a computer confirmed. */
function expectNothingLost(lab: Lab, made: Set<string>): void {
  const { entries } = lab.log;
  expect(new Set(entries.map(({ id }) => id)).size).toBe(entries.length);
  const writtenOnce = entries.filter(({ aggregateType }) => !WITH_A_HISTORY.has(aggregateType));
  expect(new Set(writtenOnce.map(({ aggregateId }) => aggregateId)).size).toBe(writtenOnce.length);
  const onServer = idsOnServer(lab);
  expect([...made].filter(id => !onServer.has(id))).toEqual([]);
}

/**
 * Checks that every computer has the same records as a new one that copies the server's log. Only closed invoices that were
 * removed may be missing, and then with all their records.
 */
async function expectOneLab(server: LabServer, computers: Computer[]): Promise<void> {
  const newcomer = await setUpTestComputer(server);
  await newcomer.sync.runOnce();
  expect(await newcomer.sync.status()).toMatchObject({ lastError: null, firstSync: null });
  const lab = digestLabRecords(newcomer.store.db, newcomer.store.tx);
  for (const computer of computers) {
    const held = (await computer.ask({ do: 'tell records' })) as LabRecords;
    const missing = new Set(missingFrom(lab, held));
    const without = (records: object) => Object.fromEntries(Object.entries(records).filter(([name]) => !missing.has(name)));
    expect(held).toEqual({ ...lab, alone: without(lab.alone), invoices: without(lab.invoices) });
    expect([...missing].filter(name => !computer.letGo.has(name))).toEqual([]);
  }
  chooseChains(server.lab, newcomer.store);
  await newcomer.close();
}

/** If two computers worked on the same test, chooses whose work counts, as a person does on the web. */
function chooseChains(lab: Lab, { db, tx }: TestStore): void {
  for (const { id } of db.prepare<[], { id: string }>('SELECT id FROM lab_test').all()) {
    const { chains } = standingRecords(tx.lab.records(id), tx.lab.chainChoices(id));
    const [chosen, ...superseded] = chains?.map(({ headId }) => headId) ?? [];
    if (!chosen || superseded.length === 0) continue;
    const payload = { labTestId: id, chosenHeadId: chosen, supersededHeadIds: superseded };
    lab.commit([lab.entry({ aggregateType: 'lab-test-chain', aggregateId: id, type: 'LabTestChainChosen', payload })]);
  }
}

/** Deactivates a person, so that their changes are refused or flagged, or activates them again. */
function takeAwayOrGiveBack(lab: Lab, username: string): void {
  const toggled = (person: Person): Person => ({ ...person, deactivatedAt: person.deactivatedAt ? null : lab.now() });
  lab.change({ people: lab.company.people.map(person => (person.login?.username === username ? toggled(person) : person)) });
}

const seed = Number(process.env.FAULTS_SEED ?? Math.floor(Math.random() * 2 ** 31));
console.log(`Faults by seed ${seed}; FAULTS_SEED=${seed} draws the same ones.`);

async function workThroughFaults(place: number) {
  const random = seededRandom(seed + place);
  const server = await startLabServer({ file: join(folder, `${place}.jsonl`), setup: demoSetup, mostPushBytes: 60_000 });
  const proxy = await startUnreliableProxy(server.url, random, LATEST_MS);
  const made = new Set<string>();
  const computers: Computer[] = [];
  for (const code of ['A', 'B']) {
    const settings = {
      file: join(folder, `${place}${code}.sqlite`),
      key: randomBytes(32).toString('hex'),
      identity: await enrol(server, `Counter ${code}`, code),
      url: proxy.url,
      requestTimeoutMs: REQUEST_TIMEOUT_MS,
    };
    computers.push(new Computer(settings, random, made));
  }

  try {
    // The first copy of the lab's records must arrive before anybody can work.
    proxy.setFaulty(false);
    await untilTheyAgree(computers);
    for (let round = 1; round <= ROUNDS; round++) {
      proxy.setFaulty(true);
      const working = computers.map(computer => computer.ask({ do: 'work', commands: 1 + Math.floor(random() * 6) }));
      if (random() < 0.2) takeAwayOrGiveBack(server.lab, 'suresh');
      const snapshot = (['catalog', 'invoicing', 'reportSetup'] as const)[Math.floor(random() * 30)];
      if (snapshot) server.lab.announce(snapshot);
      if (random() < 0.1) {
        await wait(random() * 30);
        await computers[Math.floor(random() * computers.length)]?.end();
      }
      await Promise.all(working);
      const one = computers[Math.floor(random() * computers.length)];
      const mishap = random();
      if (mishap < 0.05) await one?.backUp();
      else if (mishap < 0.1 && (await one?.restore())) {
        // Changes that no server had yet were lost when the old copy was restored.
        const onServer = idsOnServer(server.lab);
        for (const id of made) if (!onServer.has(id)) made.delete(id);
      }
      await wait(random() * 100);
      if (round % ROUNDS_BETWEEN_QUIETS !== 0) continue;
      proxy.setFaulty(false);
      await wait(LATEST_MS);
      await untilTheyAgree(computers);
      expectNothingLost(server.lab, made);
      await expectOneLab(server, computers);
      // Removes closed work from one computer. It must come back when something changes it.
      const computer = computers[Math.floor(random() * computers.length)];
      for (const name of ((await computer?.ask({ do: 'let go' })) as string[] | undefined) ?? []) computer?.letGo.add(name);
    }
  } finally {
    for (const computer of computers) await computer.end();
    await proxy.close();
    await server.close();
  }
  console.log(
    `${server.lab.log.entries.length} changes agree; on the way: ${[...proxy.seen].map(([way, times]) => `${way} ${times}`).join(', ')}`,
  );
}

test.concurrent.for(LABS)(
  'two computers and the server have the same records after all kinds of network and disk faults (%i)',
  { timeout: 600_000 },
  workThroughFaults,
);
