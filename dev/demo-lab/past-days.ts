// Fills a new demo lab with a few days of work, done through the application's own commands on a counter computer that
// lived in the past: every invoice, payment and result is one that the application itself would have made.
import {
  CancelPatientInvoice,
  financeUseCases,
  GivePatientRefund,
  MarkNotDone,
  type PatientInvoiceDraft,
  RecordPatientInvoiceHandover,
  RejectSample,
  ReviseLabTest,
} from '@orvane/application';
import { calendarDate } from '@orvane/domain';
import { openTestStore } from '../../src/core/db/testing.ts';
import { SqliteFinance } from '../../src/core/repositories/finance.ts';
import { readLocalInvoicingSetup } from '../../src/core/repositories/snapshots.ts';
import { financeUnitOfWork } from '../../src/core/repositories/transaction-queue.ts';
import { enrol } from '../../src/core/sync/test/enrol.ts';
import { seededRandom } from '../../src/core/sync/test/random.ts';
import { openWorkplace } from '../../src/core/sync/test/workplace.ts';
import { demoId } from '../lab-server/src/demo/index.ts';
import type { LabServer, Setup } from '../lab-server/src/index.ts';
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

const staff = (username: string) => demoId('staff', username);

export async function fillPastDays(server: LabServer, now = new Date()): Promise<void> {
  const identity = await enrol(server, 'Front desk', 'A');
  const store = openTestStore();
  try {
    let time = now.getTime();
    const clock = { now: () => new Date(time) };
    const desk = openWorkplace({ db: store.db, stores: store, identity, baseUrl: server.url, clock });
    await desk.client.runOnce();
    const lab = openDemoDays(desk, store, server.lab.setup);

    const today = calendarDate(now, TIME_ZONE);
    for (let back = DAYS_BACK; back >= 0; back--) {
      const morning = Date.parse(`${calendarDate(new Date(now.getTime() - back * DAY), TIME_ZONE)}T${OPENS_AT}`);
      await inOrderOfTime(lab.day(morning, back), at => {
        time = at;
        return at < now.getTime() - MINUTE;
      });
    }
    time = now.getTime();
    await desk.client.runOnce();
    const { pending, refused, conflicts, lastError } = await desk.client.status();
    if (pending + refused + conflicts > 0 || lastError) {
      throw new Error(`The demo lab of ${today} was not filled: ${JSON.stringify({ pending, refused, conflicts, lastError })}`);
    }
  } finally {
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

function openDemoDays(
  desk: ReturnType<typeof openWorkplace>,
  { db, tx, unitOfWork, queued }: ReturnType<typeof openTestStore>,
  catalog: Pick<Setup, 'tests'>,
) {
  const random = seededRandom(2026);
  const { deps } = desk;
  const cancel = new CancelPatientInvoice(deps);
  const refund = new GivePatientRefund(deps);
  const reject = new RejectSample(deps);
  const markNotDone = new MarkNotDone(deps);
  const revise = new ReviseLabTest(deps);
  const handOver = new RecordPatientInvoiceHandover(deps);
  const office = financeUseCases({
    uow: financeUnitOfWork(unitOfWork, new SqliteFinance(db), () => undefined),
    clock: deps.clock,
    ids: deps.ids,
    setup: { current: () => queued(() => readLocalInvoicingSetup(db)) },
  });
  const patients = new Map<string, string>();
  const as = (username: string) => desk.as(staff(username));

  const itemOf = (shortCode: string): PatientInvoiceDraft['items'][number] => {
    const test = catalog.tests.find(({ content }) => content.shortCode === shortCode);
    const itemId = test?.id ?? demoId('package', shortCode);
    return { kind: test ? 'test' : 'package', itemId, priority: 'routine', tags: [] };
  };

  async function patientOf(name: string): Promise<string> {
    const held = patients.get(name);
    if (held) return held;
    const person = PATIENTS.find(one => one.name === name);
    if (!person) throw new Error(`Nobody is called ${name}`);
    const { patientId } = await desk.register.execute(as('meera'), { ...person, address: null });
    patients.set(name, patientId);
    return patientId;
  }

  const testsOf = (patientInvoiceId: string) =>
    tx.lab.ordersOfPatientInvoice(patientInvoiceId).flatMap(order => order.tests.map(test => ({ test, patient: order.patient })));
  const seen = async (labTestId: string) => ({
    labTestId,
    expectedLatestId: (await desk.readTest.execute(as('faiz'), labTestId)).state.latestId,
  });
  const allSeen = (patientInvoiceId: string) => Promise.all(testsOf(patientInvoiceId).map(({ test }) => seen(test.id)));

  async function collect(patientInvoiceId: string): Promise<void> {
    const collectedAt = deps.clock.now().toISOString();
    const labTestIds = testsOf(patientInvoiceId).map(({ test }) => test.id);
    await desk.collect.execute(as('jomon'), { labTestIds, collectedBy: staff('jomon'), collectedAt });
  }

  async function enter(patientInvoiceId: string, howMany = Number.POSITIVE_INFINITY): Promise<void> {
    for (const { test, patient } of testsOf(patientInvoiceId).slice(0, howMany)) {
      if (!patient) continue;
      await desk.save.execute(as('lekha'), {
        ...(await seen(test.id)),
        results: plausibleResults(test, patient, random),
        remark: '',
      });
    }
  }

  async function giveReport(patientInvoiceId: string): Promise<void> {
    await handOver.execute(as('meera'), {
      patientInvoiceId,
      document: 'patient-invoice-report',
      how: 'printed',
      tests: testsOf(patientInvoiceId).map(({ test }) => ({ labTestId: test.id, version: 1 })),
      phone: null,
      goAheadReason: null,
    });
  }

  /** Puts the last value of the first test right. */
  async function reviseFirst(patientInvoiceId: string): Promise<void> {
    const [first] = testsOf(patientInvoiceId);
    if (!first) return;
    const { state } = await desk.readTest.execute(as('rekha'), first.test.id);
    const right = state.results.slice(0, -1);
    const mistyped = state.results.slice(-1).map(result => ({ ...result, value: String(Number(result.value) + 9) }));
    await revise.execute(as('rekha'), {
      ...(await seen(first.test.id)),
      results: [...right, ...mistyped],
      remark: '',
      reason: 'Typing slip found at the second look',
      secret: '',
    });
  }

  /** The steps of an invoice after its placing, each a while after the one before. */
  function journey(patientInvoiceId: string, placedAt: number, fate: Fate, paidPaise: number): Step[] {
    const steps: [minutes: number, work: () => Promise<unknown>][] = [];
    if (fate === 'cancelled') {
      steps.push([25, () => cancel.execute(as('meera'), { patientInvoiceId, reason: 'The patient could not stay' })]);
      if (paidPaise > 0) {
        const back = { patientInvoiceId, modeCode: 'cash', amountPaise: paidPaise, reason: 'Cancelled before the sample' };
        steps.push([2, () => refund.execute(as('anjali'), back)]);
      }
    } else if (fate !== 'waiting') {
      steps.push([12, () => collect(patientInvoiceId)]);
      const [first] = testsOf(patientInvoiceId);
      if (fate === 'sample rejected' && first) {
        steps.push([30, () => reject.execute(as('faiz'), { labTestId: first.test.id, reason: 'Clotted sample' })]);
      } else if (fate === 'not done' && first) {
        steps.push([30, () => markNotDone.execute(as('faiz'), { labTestId: first.test.id, reason: 'Reagent out of stock' })]);
      } else if (fate === 'half entered') {
        steps.push([45, () => enter(patientInvoiceId, 1)]);
      } else if (fate !== 'collected') {
        steps.push(
          [45, () => enter(patientInvoiceId)],
          [5, async () => desk.submit.execute(as('lekha'), { tests: await allSeen(patientInvoiceId) })],
        );
        if (fate !== 'submitted') {
          steps.push([20, async () => desk.approve.execute(as('rekha'), { tests: await allSeen(patientInvoiceId), secret: '' })]);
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
              items: items.map(itemOf),
            };
            const placedAt = deps.clock.now().getTime();
            const placed = await desk.place.execute(as('meera'), wanted);
            const owed = placed.balanceDuePaise;
            const paidPaise = paid === 'all' ? owed : paid === 'half' ? Math.floor(owed / 20_000) * 10_000 : 0;
            const modeCode = minute % 3 === 0 ? 'upi' : 'cash';
            if (paidPaise > 0) {
              await desk.takePayment.execute(as('meera'), {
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
          const accountant = {
            ...as('suresh'),
            permissions: ['cash-drawers.count', 'cash-drawers.remove', 'voucher-entries.manage'],
          };
          const labBusinessDay = calendarDate(deps.clock.now(), TIME_ZONE);
          await office.recordEntry(accountant, {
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
          const { expectedPaise } = await office.drawerNow(accountant);
          await office.countCash(accountant, { countedPaise: expectedPaise, checkedById: staff('anjali'), reason: null });
          return [];
        },
      };
      return [...visits, evening];
    },
  };
}
