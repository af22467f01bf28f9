// The demo lab's front desk: a simulated computer whose clock can show past times. It creates all records with the application's
// own commands.
import type { CounterContext, PatientInvoiceDraft } from '@orvane/application';
import { openTestStore } from '../../src/core/db/testing.ts';
import { composeComputer, enrol } from '../../src/core/sync/test/enrol.ts';
import { seededRandom } from '../../src/core/sync/test/random.ts';
import { DEMO_PASSWORD, demoId } from '../lab-server/src/demo/index.ts';
import type { LabServer } from '../lab-server/src/index.ts';
import { fetchPlain } from '../lab-server/test/administrator.ts';
import { MINUTE, type PastTime, type Step, step } from './past-time.ts';
import { PATIENTS, type Visit } from './people.ts';
import { plausibleResults } from './plausible-results.ts';

/** How far the work on an invoice got, from billing the patient to handing over the report. */
export type Fate =
  | 'waiting'
  | 'collected'
  | 'half entered'
  | 'submitted'
  | 'sent back'
  | 'ready'
  | 'handed over'
  | 'revised'
  | 'sample rejected'
  | 'not done'
  | 'cancelled';

/**
 * A computer is enrolled with the lab server and put together on a temporary store, and helpers
 * then run its commands as named members of staff. A visit is a step: when taken, it bills the
 * patient and returns the later steps that the visit's fate calls for. These read the invoice's
 * report when they run, so they must be taken in order of time to find the state that the earlier
 * ones left. All visits share the registered patients and one random sequence.
 */
const APPROVER = 'rekha';

export type FrontDesk = Awaited<ReturnType<typeof openFrontDesk>>;

export async function openFrontDesk(server: LabServer, clock: Pick<PastTime, 'now'>) {
  const identity = await enrol(server, 'Front desk', 'A');
  const store = openTestStore();
  store.db.pragma('journal_mode = MEMORY'); // speed matters more than safety, since the database is deleted at the end
  const desk = composeComputer(store, identity, server.url, { clock, fetch: fetchPlain });
  // The store has only just been opened, so this sync comes before the login and before all
  // commands that read from it.
  await desk.sync.runOnce();
  // The approver must be logged in to confirm approvals and revisions with their password.
  await desk.session.login(APPROVER, DEMO_PASSWORD);
  // The fixed seed gives the same numbers in each run. They are drawn in the order in which
  // results are entered, so an added or moved visit can change the results of those after it.
  const random = seededRandom(2026);
  // The ids of registered patients by name. A patient who comes again gets the same id and isn't
  // registered twice.
  const patients = new Map<string, string>();
  // Looks the person up in the server's description of the lab. An unknown username throws here,
  // so a typing mistake in a table of visits or jobs doesn't go unnoticed.
  const staff = (username: string): string => {
    const found = server.lab.company.people.find(({ login }) => login?.username === username);
    if (!found) throw new Error(`Nobody logs in as ${username}`);
    return found.id;
  };
  const as = (username: string) => desk.as(staff(username));

  /** Finds the test or package with this code, as the front desk's search does. */
  async function itemOf(ctx: CounterContext, shortCode: string): Promise<PatientInvoiceDraft['items'][number]> {
    // The search may find other items too, so the first one must have exactly this code. Otherwise
    // a visit could be billed for the wrong test.
    const [found] = await desk.invoicing.findItems(ctx, shortCode);
    if (found?.shortCode !== shortCode) throw new Error(`The lab does not sell ${shortCode}`);
    return { kind: found.kind, itemId: found.itemId, priority: 'routine', tags: [] };
  }

  async function patientOf(name: string): Promise<string> {
    const held = patients.get(name);
    if (held) return held;
    const person = PATIENTS.find(one => one.name === name);
    if (!person) throw new Error(`Nobody is called ${name}`);
    const { patientId } = await desk.registerPatient.execute(await as('meera'), { ...person, address: null });
    patients.set(name, patientId);
    return patientId;
  }

  const reportOf = async (patientInvoiceId: string) => desk.documents.report(await as('faiz'), patientInvoiceId);
  /**
   * The invoice's tests, each with the id of its latest record. Commands need this id to know which state of the test the user
   * has seen.
   */
  const seen = async (patientInvoiceId: string) =>
    (await reportOf(patientInvoiceId)).tests.map(({ test, state }) => ({
      labTestId: test.id,
      expectedLatestId: state.latestId,
    }));

  // Collects the samples of all the invoice's tests at once, at the time that the simulated clock
  // shows.
  async function collect(patientInvoiceId: string): Promise<void> {
    const collectedAt = clock.now().toISOString();
    const labTestIds = (await seen(patientInvoiceId)).map(({ labTestId }) => labTestId);
    await desk.lab.collect(await as('jomon'), { labTestIds, collectedBy: staff('jomon'), collectedAt });
  }

  // Saves plausible results for the first `howMany` tests, or for all of them by default. The fate
  // "half entered" passes 1, so its invoice needs at least two tests to be left half done. One
  // report is enough for the loop, because each save uses only the latest id of its own test.
  async function enter(patientInvoiceId: string, howMany = Number.POSITIVE_INFINITY): Promise<void> {
    const { tests, patient } = await reportOf(patientInvoiceId);
    for (const { test, state } of tests.slice(0, howMany)) {
      await desk.lab.save(await as('lekha'), {
        labTestId: test.id,
        expectedLatestId: state.latestId,
        results: plausibleResults(test, patient, random),
        remark: '',
      });
    }
  }

  // Hands over the printed report with the version of each test, as read just before. If the
  // patient still owes something, a reason for going ahead is given as well.
  async function giveReport(patientInvoiceId: string): Promise<void> {
    const { tests } = await reportOf(patientInvoiceId);
    const meera = await as('meera');
    const { balanceForReleasePaise } = (await desk.invoicing.get(meera, patientInvoiceId)).state;
    await desk.documents.handOver(meera, {
      patientInvoiceId,
      document: 'patient-invoice-report',
      how: 'printed',
      tests: tests.map(({ test, state }) => ({ labTestId: test.id, version: state.version })),
      phone: null,
      goAheadReason: balanceForReleasePaise > 0 ? 'The discount is still to be decided' : null,
    });
  }

  /** Simulates that a user corrects a typing mistake in the last value of the invoice's first test. */
  async function reviseFirst(patientInvoiceId: string): Promise<void> {
    const [first] = (await reportOf(patientInvoiceId)).tests;
    if (!first) return;
    const { results, latestId } = first.state;
    // Adds 9 to the last value, so "14" becomes "23". The value must be a number, since any other
    // text would turn into "NaN". The results before it are passed on unchanged.
    const mistyped = results.slice(-1).map(result => ({ ...result, value: String(Number(result.value) + 9) }));
    await desk.lab.revise(await as(APPROVER), {
      labTestId: first.test.id,
      expectedLatestId: latestId,
      results: [...results.slice(0, -1), ...mistyped],
      remark: '',
      reason: 'Typing slip found at the second look',
      secret: DEMO_PASSWORD,
    });
  }

  // `how` is the name of the lab command to call, as both commands take the same fields. Only the
  // first test ends; the invoice's other tests stay collected.
  async function endFirst(patientInvoiceId: string, how: 'reject' | 'notDone', reason: string): Promise<void> {
    const [first] = await seen(patientInvoiceId);
    if (first) await desk.lab[how](await as('faiz'), { labTestId: first.labTestId, reason });
  }

  async function sendFirstBack(patientInvoiceId: string, note: string): Promise<void> {
    const [first] = await seen(patientInvoiceId);
    if (first) await desk.lab.sendBack(await as(APPROVER), { labTestId: first.labTestId, note });
  }

  async function explainFirst(patientInvoiceId: string, reason: string): Promise<void> {
    const [first] = await seen(patientInvoiceId);
    if (first) await desk.lab.sloBreachReason(await as('lekha'), { labTestId: first.labTestId, reason });
  }

  /**
   * Lists what happens to an invoice after it was created. Each step begins with the number of minutes since the previous step.
   */
  function workOn(patientInvoiceId: string, { fate, refund, benchMinutes = 45, lateReason }: Visit, paidPaise: number) {
    // The steps must be added in the order in which they happen, because each wait counts from the
    // step before. For "revised" the waits are 12, 45, 5, 20, 40 and 35 minutes, so the revision
    // comes 157 minutes after billing. A refund adds 10 minutes to everything after it.
    const steps: [minutes: number, work: () => Promise<unknown>][] = [];
    const payBack = async (amountPaise: number, reason: string) =>
      desk.invoicing.givePatientRefund(await as('anjali'), { patientInvoiceId, modeCode: 'cash', amountPaise, reason });

    if (fate === 'cancelled') {
      const reason = 'The patient could not stay';
      steps.push([25, async () => desk.invoicing.cancel(await as('meera'), { patientInvoiceId, reason })]);
      // Gives back exactly what was paid at billing. Without a payment there is nothing to return,
      // so the step is left out.
      if (paidPaise > 0) steps.push([2, () => payBack(paidPaise, 'Cancelled before the sample')]);
      return steps;
    }
    if (fate === 'waiting') return steps;
    steps.push([12, () => collect(patientInvoiceId)]);
    if (refund) steps.push([10, () => payBack(refund.amountPaise, refund.reason)]);
    if (fate === 'sample rejected') steps.push([30, () => endFirst(patientInvoiceId, 'reject', 'Clotted sample')]);
    if (fate === 'not done') steps.push([30, () => endFirst(patientInvoiceId, 'notDone', 'Reagent out of stock')]);
    if (fate === 'half entered') steps.push([45, () => enter(patientInvoiceId, 1)]);
    // The fates build on each other: each fate that gets past entering needs this work first, and
    // the lists below grow shorter with each stage. `seen` is called inside the steps, not while
    // the list is built, because entering results changes the latest id that submitting has to
    // name.
    if (['submitted', 'sent back', 'ready', 'handed over', 'revised'].includes(fate)) {
      steps.push(
        [benchMinutes, () => enter(patientInvoiceId)],
        [5, async () => desk.lab.submit(await as('lekha'), { tests: await seen(patientInvoiceId) })],
      );
    }
    if (fate === 'sent back') steps.push([15, () => sendFirstBack(patientInvoiceId, 'Please count the platelets again')]);
    if (['ready', 'handed over', 'revised'].includes(fate)) {
      const approve = async () =>
        desk.lab.approve(await as(APPROVER), { tests: await seen(patientInvoiceId), secret: DEMO_PASSWORD });
      steps.push([20, approve]);
    }
    if (['handed over', 'revised'].includes(fate)) steps.push([40, () => giveReport(patientInvoiceId)]);
    if (fate === 'revised') steps.push([35, () => reviseFirst(patientInvoiceId)]);
    // The wait is six hours after the last step, whichever step that was.
    if (lateReason) steps.push([6 * 60, () => explainFirst(patientInvoiceId, lateReason)]);
    return steps;
  }

  async function place({ minute, name, items, paid = 'all', by = 'meera', draft }: Visit) {
    const patientId = await patientOf(name);
    const ctx = await as(by);
    // The fields before `...draft` are defaults for a plain walk-in patient, and the visit's draft
    // can replace any of them. The items come last, so they are always those of the visit. A visit
    // with a client goes through the channel for hospitals.
    const { patientInvoiceId, balanceDuePaise: owed } = await desk.invoicing.place(ctx, {
      patientId,
      patientInvoiceChannelId: demoId('channel', draft?.clientId ? 'hospitals' : 'walk-in'),
      clientId: null,
      patientInvoiceDoctorId: null,
      patientInvoiceDoctorName: null,
      tags: [],
      discount: null,
      serviceChargePaise: null,
      patientPayments: [],
      ...draft,
      items: await Promise.all(items.map(item => itemOf(ctx, item))),
    });
    // Half is rounded down to whole hundreds of rupees: of 70_000 paise, 30_000 are paid. Below
    // 20_000 paise this gives 0, and then no payment is recorded.
    const paidPaise = paid === 'all' ? owed : paid === 'half' ? Math.floor(owed / 20_000) * 10_000 : 0;
    // Varies the way of paying without a random draw: minute 45 is paid by UPI, minute 10 in cash.
    const modeCode = minute % 3 === 0 ? 'upi' : 'cash';
    if (paidPaise > 0) await desk.invoicing.takePatientPayment(ctx, { patientInvoiceId, modeCode, amountPaise: paidPaise });
    return { patientInvoiceId, paidPaise };
  }

  // `as` and `close` replace the desk's own methods of these names. This `as` takes a username
  // instead of a person's id.
  return {
    ...desk,
    as,
    reportOf,
    /**
     * Simulates a patient's visit, `visit.minute` minutes after `begin`. `visit.fate` says how far the work on the invoice gets,
     * such as "handed over". If `minuteMs` is less than a minute, the visit and the work on it take less time.
     */
    visit: (visit: Visit, begin: number, minuteMs = MINUTE): Step => ({
      at: begin + visit.minute * minuteMs,
      // The invoice doesn't exist before this runs, so the later steps can only be made here, once
      // its id and the paid amount are known.
      async take() {
        const { patientInvoiceId, paidPaise } = await place(visit);
        // Counts from the planned time, not from the clock. A visit at minute 10 that ends with
        // the report handed over has its steps at minutes 22, 67, 72, 92 and 132.
        let at = begin + visit.minute * minuteMs;
        return workOn(patientInvoiceId, visit, paidPaise).map(([minutes, work]) => {
          at += minutes * minuteMs;
          return step(at, work);
        });
      },
    }),
    // The desk works on the store, so it is closed first.
    async close() {
      await desk.close();
      store.close();
    },
  };
}
