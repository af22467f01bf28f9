// Pages with a search. In each list, the record with exactly the typed name comes after others that only contain it.
import type { WorkInvoiceLine } from '@orvane/application';
import { type Age, calendarDate, type Permission } from '@orvane/domain';
import type { ComponentType } from 'react';
import { HandoverScreen } from '../../../src/front-desk/handover-screen.tsx';
import { createSearchMatcher } from '../../../src/front-desk/handover-views.ts';
import { InvoicesScreen } from '../../../src/front-desk/invoices-screen.tsx';
import { PatientsScreen } from '../../../src/front-desk/patients/patients-screen.tsx';
import { ClientRates } from '../../../src/invoicing/clients/client-rates.tsx';
import { ByRunScreen } from '../../../src/laboratory/runs/by-run-screen.tsx';
import { WorklistScreen } from '../../../src/laboratory/worklist/worklist-screen.tsx';
import { copiedTest, parameter, record, runTest } from '../../made-up-bench.ts';
import { BOARD, HALF_PAST_NOON } from '../../made-up-board.ts';
import { BLOOD_COUNT, catalogTest } from '../../made-up-catalog.ts';
import { CLIENTS, client, clientsAnswers } from '../../made-up-clients.ts';
import { COUNTER_SETUP } from '../../made-up-counter.ts';
import { dayPage, lineTest, listedInvoice, TODAY } from '../../made-up-invoices.ts';
import { idOf, listedPatient } from '../../made-up-lab.ts';
import { invoiceOf } from '../../made-up-steps.ts';
import { historyPage } from '../../made-up-visits.ts';
import { worklistTest } from '../../made-up-worklist.ts';
import { refuse } from '../../refuse.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

/**
 * `invoice` overrides fields of the person's invoice; the other fields override those of its
 * patient. Two entries with the same `id` are one patient with two invoices.
 */
type Person = { name: string; phone: string; id?: string; age?: Age; invoice?: Partial<Omit<WorkInvoiceLine, 'tests'>> };

/**
 * The phones follow the same pattern as the names: Anu's `0484 222` is also the start of the other
 * two numbers.
 */
const PEOPLE: Person[] = [
  { name: 'Anupama', phone: '0484 2223' },
  { name: 'Anu', phone: '0484 222' },
  { name: 'Anumol', phone: '0484 2221' },
];

/** Three patients are called Deepa Nair. Deepa Thomas is one patient with two invoices. */
const NAMESAKES: Person[] = [
  { name: 'Deepa Thomas', phone: '0484 2220', id: idOf(9) },
  { name: 'Deepa Nair', phone: '0484 2221', age: { value: 61, unit: 'years' } },
  { name: 'Mrs. Deepa Nair', phone: '98470 12345' },
  { name: 'DEEPA  NAIR', phone: '98460 54321' },
  { name: 'Deepa Thomas', phone: '0484 2220', id: idOf(9) },
];

/** Two patients who owe money have the number R1-001: Anu today, and Binu yesterday. Chitra's phone contains a 1 too. */
const SAME_NUMBER: Person[] = [
  { name: 'Anu', phone: '0484 222', invoice: { balanceDuePaise: 10_000 } },
  {
    name: 'Binu',
    phone: '0484 333',
    invoice: {
      balanceDuePaise: 20_000,
      dayNumber: 'R1-001',
      number: 'R1-071126-0900-001',
      placedAt: '2026-11-07T04:30:00.000Z',
    },
  },
  { name: 'Chitra', phone: '0484 111', invoice: { placedAt: '2026-11-08T03:00:00.000Z' } },
];

/** Two patients use one phone, and only Anu owes money. */
const FAMILY: Person[] = [
  { name: 'Anu', phone: '0484 222', invoice: { balanceDuePaise: 10_000 } },
  { name: 'Binu', phone: '0484 222' },
];

/** Finished invoices from before this day have left the computer. */
const COMPLETE_FROM = '2026-05-08';

/**
 * The calendar day in India, not in UTC: `2026-11-07T04:30Z` is 10:00 on the 7th there.
 */
const dayOf = ({ placedAt }: WorkInvoiceLine) => calendarDate(placedAt, 'Asia/Kolkata');

/**
 * Makes one invoice for each person and derives the invoice and test answers from that one list,
 * so the screens agree on ids, numbers and days. `listPatients` ignores the search and counts the
 * last visit back from the 7th, so the list must stay at seven people or fewer to give valid days.
 */
function answersFor(people: readonly Person[], stage: 'collected' | 'waiting' = 'collected'): Scene['answers'] {
  const invoices = people.map(({ invoice, ...who }, at) => {
    // Each invoice has one released test and one at the requested stage. The code comes from the
    // length of the stage's name, which differs for all three: `T8` for released, `T9` for
    // collected and `T7` for waiting.
    const tests = (['released', stage] as const).map(stage => ({ test: lineTest(`T${stage.length}`, stage), name: stage }));
    const { line, views } = invoiceOf(at + 1, tests, invoice);
    // `who` is spread last, so a person's name and phone replace the generated ones. The generated
    // patient id survives unless the person has an `id`.
    return { line: { ...line, patient: { ...line.patient, ...who } }, views };
  });
  const lines = invoices.map(({ line }) => line);
  return {
    ...BOARD,
    // Without a day it answers for today. Binu's invoice in `SAME_NUMBER` is therefore missing
    // here unless the 7th is asked for, but it is in `openWorkInvoices`. An empty `ids` list
    // selects nothing, while a missing one selects the whole day.
    workInvoiceList: (day = TODAY, ids) => ({
      ...dayPage(lines.filter(line => dayOf(line) === day && (!ids || ids.includes(line.patientInvoiceId)))),
      completeFrom: COMPLETE_FROM,
    }),
    counterLimits: { discountLimitBp: 0, refundLimitPaise: 0, timeZone: 'Asia/Kolkata' },
    completeFrom: COMPLETE_FROM,
    openWorkInvoices: lines.filter(line => dayOf(line) !== TODAY),
    // Searches all days with the front desk's own matcher, and returns the day of each hit so that
    // an invoice from another day can be located.
    findPatientInvoice: search =>
      lines
        .filter(createSearchMatcher(search))
        .map(line => ({ patientInvoiceId: line.patientInvoiceId, labBusinessDay: dayOf(line) })),
    test: id => invoices.flatMap(({ views }) => views).find(({ labTestId }) => labTestId === id) ?? refuse('TEST_NOT_FOUND'),
    invoicingSetup: COUNTER_SETUP,
    // Uses `flatMap` instead of filtering first, so `at` remains the position in the full list.
    // Filtering first would give the same invoice different generated details for different
    // searches.
    listPatientInvoices: ({ search = '' }) =>
      lines.flatMap((line, at) => {
        const { patient, number, placedAt, balanceDuePaise } = line;
        // Takes the generated invoice apart so that its patient, number, time and day can be
        // replaced by those of the line.
        const { patientInvoice, ...listed } = listedInvoice(at + 1, { balanceDuePaise });
        return !createSearchMatcher(search)(line)
          ? []
          : {
              ...listed,
              patientInvoice: { ...patientInvoice, patientId: patient.id, number, placedAt, labBusinessDay: dayOf(line) },
              patientName: patient.name,
              patientPhone: patient.phone,
              patientAge: patient.age,
            };
      }),
    patientRecord: historyPage(0, 0),
    listPatients: people.map((who, at) => listedPatient(at + 1, who.name, { ...who, lastVisitDay: `2026-11-0${7 - at}` })),
  };
}

const lab: Permission[] = ['work-invoice-list.view', 'lab-test-results.enter', 'patient-invoice-reports.print'];

/**
 * What `sceneOf` can give to every screen. The wrappers below add the view and permissions that a
 * particular screen needs.
 */
type ScreenProps = SceneLinks & { staffId: string; now: () => Date };
/**
 * When `stage` is left out, `undefined` reaches `answersFor` and its default `collected` applies.
 */
const sceneOf = (Screen: ComponentType<ScreenProps>, people = PEOPLE, stage?: 'waiting'): Scene => ({
  whole: true,
  answers: answersFor(people, stage),
  shows: links => <Screen {...links} staffId={idOf(2)} now={HALF_PAST_NOON} />,
});

const ResultsScreen = (props: ScreenProps) => <WorklistScreen {...props} view="enter" permissions={lab} />;
const SamplesScreen = (props: ScreenProps) => (
  <WorklistScreen {...props} view="collect" permissions={['work-invoice-list.view', 'lab-test-samples.manage']} />
);
const ReportsScreen = (props: ScreenProps) => <HandoverScreen {...props} permissions={lab} />;
/**
 * Differs from `MoneyScreen` only in its permission; both render the same `InvoicesScreen`.
 */
const DayScreen = (props: ScreenProps) => (
  <InvoicesScreen {...props} permissions={['patient-invoices.track']} documents={props.api} />
);
const MoneyScreen = (props: ScreenProps) => (
  <InvoicesScreen {...props} permissions={['patient-payments.manage']} documents={props.api} />
);

export const Results = sceneOf(ResultsScreen);
/**
 * `PEOPLE` is written out only to reach the third argument. With `waiting`, each person has a test
 * whose sample can still be collected.
 */
export const Samples = sceneOf(SamplesScreen, PEOPLE, 'waiting');
export const Reports = sceneOf(ReportsScreen);
export const Invoices = sceneOf(DayScreen);
export const Money = sceneOf(MoneyScreen);
export const NamesakesInResults = sceneOf(ResultsScreen, NAMESAKES);
export const NamesakesInReports = sceneOf(ReportsScreen, NAMESAKES);
export const NamesakesInInvoices = sceneOf(DayScreen, NAMESAKES);
export const NamesakesInMoney = sceneOf(MoneyScreen, NAMESAKES);
export const SameNumberInResults = sceneOf(ResultsScreen, SAME_NUMBER);
export const SameNumberInReports = sceneOf(ReportsScreen, SAME_NUMBER);
export const SameNumberInInvoices = sceneOf(DayScreen, SAME_NUMBER);
export const SameNumberInMoney = sceneOf(MoneyScreen, SAME_NUMBER);
export const FamilyInReports = sceneOf(ReportsScreen, FAMILY);
export const Patients = sceneOf(props => <PatientsScreen {...props} permissions={[]} canWrite={false} canInvoice={false} />);

/**
 * The code `APTT` contains `PT`, so a search for `PT` matches both tests, and the exact one stands
 * second.
 */
const CLOTTING = [
  copiedTest('APTT', 'Partial time', [parameter('APTT', 'aPTT')]),
  copiedTest('PT', 'Clotting', [parameter('PT', 'PT')]),
];

/** More samples wait for the test aPTT than for PT, so aPTT comes first in the list. */
export const Runs: Scene = {
  whole: true,
  answers: {
    worklist: [1, 2, 1].map((number, at) => worklistTest(number, 'Haematology', { test: CLOTTING[at < 2 ? 0 : 1] })),
    // Returns one entry for the chosen test and an empty list for an unknown id.
    run: testId => CLOTTING.filter(test => test.testId === testId).map(test => runTest(1, test)),
    save: labTestId => record(labTestId, 'saved'),
  },
  // Of the three worklist entries, the first two are aPTT, for numbers 1 and 2, and the third is
  // PT, again for number 1.
  shows: ({ api, shell }) => <ByRunScreen api={api} permissions={[]} shell={shell} />,
};

/**
 * The blood count (CBC) already has a rate. The name of another test contains "CBC" and a number that could be mistaken for a
 * rate.
 */
export const Rates: Scene = {
  answers: { ...clientsAnswers(), listCatalogTests: [BLOOD_COUNT, catalogTest(580, 'SMEAR', 'CBC smear, 80 fields', [])] },
  // `rates` is fixed and `onChanged` does nothing, so a change made here does not come back
  // through the props.
  shows: ({ api, shell }) => (
    <ClientRates
      api={api}
      client={client(611, 'Vembanad Nursing Home')}
      rates={CLIENTS.rates}
      canChange
      onChanged={() => {}}
      onFailure={() => {}}
      onDraft={shell.reportDraft}
    />
  ),
};
