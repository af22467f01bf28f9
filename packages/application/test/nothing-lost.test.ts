// Kills a back end process during its work, many times, and checks that confirmed work is stored and nothing is half done.
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { ChangeEntry } from '@orvane/contracts';
import * as fc from 'fast-check';
import { afterEach, expect, test } from 'vitest';
import { openEncryptedDatabase } from '../../../src/core/db/open.ts';
import { openTestStore, type TestStore, testStoreOn } from '../../../src/core/db/testing.ts';
import { SqliteSyncStore } from '../../../src/core/repositories/sync-store.ts';
import { type Answer, ORDERED } from './busy-back-end.ts';

const ROUNDS = 24;
/** The longest time that a process works between its first result and its end. */
const LONGEST_MS = 60;
/** How many processes are started in advance, because starting takes much longer than the work itself. */
const AHEAD = 4;

const seed = Number(process.env.SEED ?? Date.now() % 1_000_000);
const moments = await fc.sample(fc.noBias(fc.integer({ min: 0, max: LONGEST_MS })), { seed, numRuns: ROUNDS });

const folder = mkdtempSync(join(tmpdir(), 'orvane-ended-'));
const path = join(folder, 'lab.sqlite');
const key = Buffer.alloc(32, 7);
const backEnds: ChildProcess[] = [];
afterEach(() => {
  for (const backEnd of backEnds) backEnd.kill('SIGKILL');
  rmSync(folder, { recursive: true });
});

test(`nothing is lost or half done when the back end ends at any moment (SEED=${seed})`, async () => {
  const answers: Answer[] = [];
  for (const [round, moment] of moments.entries()) {
    while (backEnds.length < Math.min(round + AHEAD, ROUNDS)) backEnds.push(startBackEnd());
    answers.push(...(await workUntil(moment, backEnds[round])));
  }

  // Damage from a killed process stays in the database. So one check at the end finds it.
  const store = testStoreOn(openEncryptedDatabase(path, { getKey: () => key }));
  checkAnswers(store, answers);
  checkInvoices(store);
  await checkOutbox(store);
  store.close();
}, 60_000);

function startBackEnd(): ChildProcess {
  const program = join(import.meta.dirname, 'busy-back-end.ts');
  return spawn(process.execPath, [program, path], {
    stdio: ['pipe', 'inherit', 'inherit', 'ipc'],
    env: { ...process.env, NODE_COMPILE_CACHE: join(folder, 'compiled') },
  });
}

/** Lets a process work and kills it `moment` milliseconds after its first result. Returns all results that it reported. */
async function workUntil(moment: number, backEnd: ChildProcess | undefined): Promise<Answer[]> {
  if (!backEnd?.stdin) throw new Error('The back end has no input');
  const ended = Promise.all([once(backEnd, 'exit'), once(backEnd, 'disconnect')]);
  const answers: Answer[] = [];
  backEnd.on('message', (answer: Answer) => {
    if (answers.length === 0) setTimeout(() => backEnd.kill('SIGKILL'), moment);
    answers.push(answer);
  });
  backEnd.stdin.end(key);
  const [exit] = await ended;
  expect(exit).toEqual([null, 'SIGKILL']);
  return answers;
}

function checkAnswers({ tx }: TestStore, answers: Answer[]): void {
  for (const answer of answers) {
    if ('placed' in answer) {
      const { patientInvoiceId, number, totals } = answer.placed;
      expect(tx.patientInvoices.findPatientInvoice(patientInvoiceId)).toMatchObject({ number, ...totals });
    } else {
      for (const record of answer.records) expect(tx.lab.records(record.labTestId)).toContainEqual(record);
    }
  }
}

/**
 * Checks that every invoice is complete, that each command affected both tests or neither, and that no invoice number occurs
 * twice.
 */
function checkInvoices({ tx }: TestStore): void {
  const invoices = tx.patientInvoices.list({ limit: 1_000_000 });
  for (const { id, items } of invoices) {
    expect(items.map(({ itemId }) => itemId)).toEqual(ORDERED);
    expect(tx.patientInvoices.events(id)).toMatchObject([{ type: 'PatientPaymentTaken' }]);
    const [order, ...others] = tx.lab.ordersOfPatientInvoice(id);
    expect(others).toEqual([]);
    expect(order?.tests.map(({ content }) => content.testId)).toEqual(ORDERED);
    const [first, second] = (order?.tests ?? []).map(test => tx.lab.records(test.id).map(({ type }) => type));
    for (const type of ['LabTestSampleCollected', 'LabTestReleased'] as const) {
      expect(first?.includes(type)).toBe(second?.includes(type));
    }
  }
  expect(new Set(invoices.map(({ number }) => number)).size).toBe(invoices.length);
}

/** Checks that another computer gets the same records if it applies the changes in the outbox. */
async function checkOutbox(store: TestStore): Promise<void> {
  const other = openTestStore();
  const sync = new SqliteSyncStore(other.db, other.unitOfWork, { now: () => new Date() }, '1.0.0');
  const logged = (entry: ChangeEntry, index: number) => ({
    ...entry,
    origin: 'computer' as const,
    skippable: false,
    serverSeq: String(index + 1),
    receivedAt: entry.occurredAt,
  });
  const entries = store.outbox.pending();
  await sync.applyPulled(entries.map(logged), String(entries.length));
  for (const table of RECORDS) {
    const read = `SELECT * FROM ${table} ORDER BY rowid`;
    expect(other.db.prepare(read).all(), table).toEqual(store.db.prepare(read).all());
  }
  other.close();
}

const RECORDS = [
  'patient',
  'patient_invoice',
  'patient_invoice_item',
  'patient_invoice_event',
  'patient_order',
  'lab_test',
  'lab_test_log',
];
