// Fills a new demo lab with a few days of work, done through the application's own commands on a counter computer that
// lived in the past: every invoice, payment and result is one that the application itself would have made.
import type { Clock, CounterContext, PatientInvoiceDraft } from '@orvane/application';
import { calendarDate } from '@orvane/domain';
import { openTestStore } from '../../src/core/db/testing.ts';
import { composeComputer, enrol } from '../../src/core/sync/test/enrol.ts';
import { seededRandom } from '../../src/core/sync/test/random.ts';
import { DEMO_PASSWORD, demoId } from '../lab-server/src/demo/index.ts';
import type { LabServer } from '../lab-server/src/index.ts';
import { PATIENTS, VISITS } from './people.ts';
import { plausibleResults } from './plausible-results.ts';

const TIME_ZONE = 'Asia/Kolkata';
const OPENS_AT = '08:00:00+05:30';
const MINUTE = 60_000;
const DAY = 86_400_000;
const DAYS_BACK = 3;

/** How far an invoice got, from the counter to the patient's hand. */
export type Fate =
  | 'waiting'
  | 'collected'
  | 'half entered'
  | 'submitted'
  | 'ready'
  | 'handed over'
  | 'revised'
  | 'sample rejected'
  | 'not done'
  | 'cancelled';

const APPROVER = 'rekha';
const staff = (username: string) => demoId('staff', username);

export async function fillPastDays(server: LabServer, now = new Date()): Promise<void> {
  const identity = await enrol(server, 'Front desk', 'A');
  let time = now.getTime();
  const clock = { now: () => new Date(time) };
  const store = openTestStore();
  const desk = composeComputer(store, identity, server.url, { clock });
  try {
    await desk.sync.runOnce();
    // Whoever approves and revises confirms it with their password.
    await desk.session.login(APPROVER, DEMO_PASSWORD);
    const lab = openDemoDays(desk, clock);

    const today = calendarDate(now, TIME_ZONE);
    for (let back = DAYS_BACK; back >= 0; back--) {
      const morning = Date.parse(`${calendarDate(new Date(now.getTime() - back * DAY), TIME_ZONE)}T${OPENS_AT}`);
      await inOrderOfTime(lab.day(morning, back), at => {
        time = at;
        return at < now.getTime() - MINUTE;
      });
    }
    time = now.getTime();
    await desk.sync.runOnce();
    const { pending, refused, conflicts, lastError } = await desk.sync.status();
    if (pending + refused + conflicts > 0 || lastError) {
      throw new Error(`The demo lab of ${today} was not filled: ${JSON.stringify({ pending, refused, conflicts, lastError })}`);
    }
  } finally {
    await desk.close();
    store.close();
  }
}

interface Step {
  at: number;
  /** Answers the steps that follow from it. */
  take: () => Promise<Step[]>;
}

/** Takes every step at its time, and leaves those that the clock has not reached yet. */
async function inOrderOfTime(steps: Step[], reach: (at: number) => boolean): Promise<void> {
  const open = [...steps];
  for (;;) {
    open.sort((a, b) => b.at - a.at);
    const step = open.pop();
    if (!step || !reach(step.at)) return;
    open.push(...(await step.take()));
  }
}

function openDemoDays(desk: ReturnType<typeof composeComputer>, clock: Clock) {
  const random = seededRandom(2026);
  const patients = new Map<string, string>();
  const as = (username: string) => desk.as(staff(username));

  /** The test or package of this code, as the counter finds it. */
  async function itemOf(ctx: CounterContext, shortCode: string): Promise<PatientInvoiceDraft['items'][number]> {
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
  /** The invoice's tests as a screen that has just read them would send them. */
  const seen = async (patientInvoiceId: string) =>
    (await reportOf(patientInvoiceId)).tests.map(({ test, state }) => ({
      labTestId: test.id,
      expectedLatestId: state.latestId,
    }));

  async function collect(patientInvoiceId: string): Promise<void> {
    const collectedAt = clock.now().toISOString();
    const labTestIds = (await seen(patientInvoiceId)).map(({ labTestId }) => labTestId);
    await desk.lab.collect(await as('jomon'), { labTestIds, collectedBy: staff('jomon'), collectedAt });
  }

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

  async function giveReport(patientInvoiceId: string): Promise<void> {
    const { tests } = await reportOf(patientInvoiceId);
    await desk.documents.handOver(await as('meera'), {
      patientInvoiceId,
      document: 'patient-invoice-report',
      how: 'printed',
      tests: tests.map(({ test, state }) => ({ labTestId: test.id, version: state.version })),
      phone: null,
      goAheadReason: null,
    });
  }

  /** Puts the last value of the first test right. */
  async function reviseFirst(patientInvoiceId: string): Promise<void> {
    const [first] = (await reportOf(patientInvoiceId)).tests;
    if (!first) return;
    const { results, latestId } = first.state;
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

  async function endFirst(patientInvoiceId: string, how: 'reject' | 'notDone', reason: string): Promise<void> {
    const [first] = await seen(patientInvoiceId);
    if (first) await desk.lab[how](await as('faiz'), { labTestId: first.labTestId, reason });
  }

  /** The steps of an invoice after its placing, each a while after the one before. */
  function journey(patientInvoiceId: string, placedAt: number, fate: Fate, paidPaise: number): Step[] {
    const steps: [minutes: number, work: () => Promise<unknown>][] = [];
    if (fate === 'cancelled') {
      const reason = 'The patient could not stay';
      steps.push([25, async () => desk.invoicing.cancel(await as('meera'), { patientInvoiceId, reason })]);
      if (paidPaise > 0) {
        const back = { patientInvoiceId, modeCode: 'cash', amountPaise: paidPaise, reason: 'Cancelled before the sample' };
        steps.push([2, async () => desk.invoicing.givePatientRefund(await as('anjali'), back)]);
      }
    } else if (fate !== 'waiting') {
      steps.push([12, () => collect(patientInvoiceId)]);
      if (fate === 'sample rejected') {
        steps.push([30, () => endFirst(patientInvoiceId, 'reject', 'Clotted sample')]);
      } else if (fate === 'not done') {
        steps.push([30, () => endFirst(patientInvoiceId, 'notDone', 'Reagent out of stock')]);
      } else if (fate === 'half entered') {
        steps.push([45, () => enter(patientInvoiceId, 1)]);
      } else if (fate !== 'collected') {
        steps.push(
          [45, () => enter(patientInvoiceId)],
          [5, async () => desk.lab.submit(await as('lekha'), { tests: await seen(patientInvoiceId) })],
        );
        if (fate !== 'submitted') {
          steps.push([
            20,
            async () => desk.lab.approve(await as(APPROVER), { tests: await seen(patientInvoiceId), secret: DEMO_PASSWORD }),
          ]);
          if (fate === 'handed over') steps.push([40, () => giveReport(patientInvoiceId)]);
          if (fate === 'revised') steps.push([35, () => reviseFirst(patientInvoiceId)]);
        }
      }
    }
    let at = placedAt;
    return steps.map(([minutes, work]) => {
      at += minutes * MINUTE;
      const take = async () => {
        await work();
        return [];
      };
      return { at, take };
    });
  }

  return {
    /** Everything that happens on a day, from its first patient to the drawer's count in the evening. */
    day(morning: number, daysBack: number): Step[] {
      const visits = VISITS.filter(visit => visit.daysBack === daysBack).map(
        ({ minute, name, items, fate, paid = 'all', ...draft }): Step => ({
          at: morning + minute * MINUTE,
          async take() {
            const ctx = await as('meera');
            const wanted: PatientInvoiceDraft = {
              patientId: await patientOf(name),
              patientInvoiceChannelId: demoId('channel', draft.clientId ? 'hospitals' : 'walk-in'),
              clientId: null,
              patientInvoiceDoctorId: null,
              patientInvoiceDoctorName: null,
              tags: [],
              discount: null,
              serviceChargePaise: null,
              patientPayments: [],
              ...draft,
              items: await Promise.all(items.map(item => itemOf(ctx, item))),
            };
            const placedAt = clock.now().getTime();
            const placed = await desk.invoicing.place(ctx, wanted);
            const owed = placed.balanceDuePaise;
            const paidPaise = paid === 'all' ? owed : paid === 'half' ? Math.floor(owed / 20_000) * 10_000 : 0;
            const modeCode = minute % 3 === 0 ? 'upi' : 'cash';
            if (paidPaise > 0) {
              await desk.invoicing.takePatientPayment(ctx, {
                patientInvoiceId: placed.patientInvoiceId,
                modeCode,
                amountPaise: paidPaise,
              });
            }
            return journey(placed.patientInvoiceId, placedAt, fate, paidPaise);
          },
        }),
      );
      const evening: Step = {
        at: morning + 11 * 60 * MINUTE,
        async take() {
          const accountant = await as('suresh');
          const labBusinessDay = calendarDate(clock.now(), TIME_ZONE);
          await desk.finance.recordEntry(accountant, {
            kind: 'expense',
            labBusinessDay,
            categoryId: demoId('expense', 'tea'),
            payee: 'Jetty tea stall',
            amountPaise: 18_000,
            modeCode: 'cash',
            drawer: true,
            note: null,
            vendorId: null,
          });
          const { expectedPaise } = await desk.finance.drawerNow(accountant);
          await desk.finance.countCash(accountant, { countedPaise: expectedPaise, checkedById: staff('anjali'), reason: null });
          return [];
        },
      };
      return [...visits, evening];
    },
  };
}
