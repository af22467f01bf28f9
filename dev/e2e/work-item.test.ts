// Tests one invoice at the bench, in the real window. After each step it checks what this computer's database holds.
import { randomUUID } from 'node:crypto';
import { beforeAll, expect, it } from 'vitest';
import { pickChoice } from '../../packages/ui/test/pick-choice.ts';
import { type AtWork, ask, lookUp, openAtWork } from './at-work.ts';
import { type Billed, type Desk, openDesk, staff } from './desk.ts';

const HOUR = 3_600_000;
/**
 * Must name the same source that `letOutlabDo` picks, because the test chooses by this name and
 * then compares the id of the saved source.
 */
const OUTLAB = 'Sahyadri Reference Laboratory';

let work: AtWork;
let desk: Desk;
/** The milliseconds by which the other computer's clock is behind. */
let behind = 0;
// The desk's clock reads `behind` at each call, so a test can shift the other computer's time
// after this setup. Vitest runs the returned function once the tests of the file have finished.
beforeAll(async () => {
  work = await openAtWork('rekha');
  desk = await openDesk(work, { now: () => new Date(Date.now() - behind) });
  return () => desk.close();
});

/** Allows the outlab to run this test too, and returns the id of its source. */
function letOutlabDo(code: string) {
  const { lab } = work.server;
  const test = lab.setup.tests.find(({ content }) => content.shortCode === code);
  const source = lab.setup.sources.find(({ vendorId }) => vendorId !== null);
  if (!test || !source) throw new Error(`The lab has no ${code}, or no outlab`);
  const rate = { id: randomUUID(), testId: test.id, sourceId: source.id, costPaise: 9_000, fromDay: lab.today(), note: null };
  // `lab.set` is given the whole list, so the existing rates are passed along with the new one.
  lab.set('testSourceRates', [...lab.setup.testSourceRates, rate]);
  return source.id;
}

/**
 * An id taken from `labTestIds` by position may be undefined to TypeScript. The default turns it
 * into an empty id.
 */
const held = (labTestId = '') => ask(work.page, 'test', labTestId);
const types = async (labTestId?: string) => (await held(labTestId)).records.map(({ type }) => type);

/** Opens a patient's invoice from one of the lists at the bench. */
async function open(list: 'To collect' | 'Enter results', name: string) {
  const { page } = work;
  await page.getByRole('button', { name: 'Bench', exact: true }).click();
  await page.getByRole('navigation', { name: 'Screens' }).getByRole('button', { name: list }).click();
  await page.getByRole('list', { name: 'Invoices' }).getByRole('button', { name }).click();
  await page.getByRole('heading', { name }).waitFor();
}

const choose = async (menu: string, item: string) => {
  await work.page.getByRole('button', { name: menu, exact: true }).click();
  await work.page.getByRole('menuitem', { name: item }).click();
};

it('collects a sample, rejects it for one test and collects it again, with the chosen person and time', async () => {
  const { page } = work;
  const { labTestIds } = await desk.bill('Asha Pillai', { codes: ['TSH', 'CREAT'], isWaiting: true });
  const [tsh, creat] = labTestIds;
  await desk.share();
  await open('To collect', 'Asha Pillai');
  await page.getByText('1 sample to take').waitFor();
  // Nothing is clicked first: Enter alone must collect the sample. TSH and CREAT share one serum
  // sample, so one sample gives two collected tests.
  await page.keyboard.press('Enter');
  await page.getByText('2 tests collected.').waitFor();
  for (const id of labTestIds) {
    expect((await held(id)).state).toMatchObject({ stage: 'collected', collections: [{ collectedBy: staff('rekha') }] });
  }

  await choose('More for the Serum sample', 'Reject or undo a sample…');
  await page.getByRole('button', { name: 'Reject TSH' }).click();
  await page.getByText('Also from this sample: CREAT. Reject them too if the sample was wrong.').waitFor();
  // Enter rejects TSH alone, with `Haemolysed` as the reason although the test chose none. CREAT
  // stays collected, even though it came from the same sample.
  await page.keyboard.press('Enter');
  await page.getByText('TSH: sample rejected. It is waiting for a sample again.').waitFor();
  await page.getByText(/^TSH: sample rejected \S+ [ap]m by Dr Rekha Thenmala\. Haemolysed$/).waitFor();
  expect((await held(tsh)).state).toMatchObject({ stage: 'waiting', collections: [{ rejectReason: 'Haemolysed' }] });
  expect((await held(creat)).state.stage).toBe('collected');

  await page.getByRole('checkbox', { name: 'TSH' }).check();
  await pickChoice(page, 'Collected by', 'Jomon Elavan');
  await lookUp(page);
  await page.getByRole('button', { name: /^Collect 1 sample/ }).click();
  await page.getByText('1 test collected.').waitFor();
  await page.getByText(/^Serum · collected .* by Jomon Elavan$/).waitFor();
  // A rejection adds a record and removes none. The state therefore lists two collections: the
  // rejected one, which `{}` accepts as it is, and then Jomon's.
  expect(await types(tsh)).toEqual(['LabTestSampleCollected', 'LabTestSampleRejected', 'LabTestSampleCollected']);
  expect((await held(tsh)).state).toMatchObject({ stage: 'collected', collections: [{}, { collectedBy: staff('jomon') }] });
});

it('marks a test not done and reopens it, records why it is late, and moves it to another laboratory', async () => {
  const { page } = work;
  const outlab = letOutlabDo('TSH');
  // The invoice is billed on a clock that is three hours slow, for example at 11:00 when it is
  // 14:00 here, so that RBS is already late. The reset matters for the next test too, because both
  // share `behind`.
  behind = 3 * HOUR;
  const { labTestIds } = await desk.bill('Baiju Varghese', { codes: ['RBS', 'TSH'] });
  behind = 0;
  const [rbs, tsh] = labTestIds;
  await desk.share();
  await open('Enter results', 'Baiju Varghese');

  await choose('More for TSH', 'Mark TSH not done');
  // Typed without clicking a field, so this step also fails if the focus isn't already where the
  // reason belongs.
  await page.keyboard.type('Too little serum');
  await page.keyboard.press('Enter');
  await page.getByRole('row', { name: 'TSH test' }).getByText('Not done').waitFor();
  expect((await held(tsh)).state.stage).toBe('not-done');
  await choose('More for TSH', 'Reopen TSH');
  await page.keyboard.type('Found a second tube');
  await page.keyboard.press('Enter');
  await page.getByRole('row', { name: 'TSH test' }).getByText('To enter').waitFor();
  expect((await held(tsh)).records.slice(-2)).toMatchObject([
    { type: 'LabTestMarkedNotDone', reason: 'Too little serum' },
    { type: 'LabTestReopened', reason: 'Found a second tube' },
  ]);

  await choose('More for RBS', 'Add a reason RBS is late');
  await page.keyboard.type('Analyser was down');
  await page.keyboard.press('Enter');
  await page.getByText('Why late: Analyser was down').first().waitFor();
  expect((await held(rbs)).state.sloBreachReasons).toEqual(['Analyser was down']);

  await pickChoice(page, 'TSH runs on', OUTLAB);
  // Nothing on the screen has been awaited since the choice, so the database is asked repeatedly
  // until the new record is the latest one.
  await expect
    .poll(async () => (await held(tsh)).records.at(-1))
    .toMatchObject({ type: 'LabTestSourceChanged', sourceId: outlab });
  await page.getByRole('button', { name: `TSH runs on: ${OUTLAB}` }).waitFor();
});

/** Types a value for the test on the other computer, which doesn't know what the window has done meanwhile. */
async function enterApart({ labTestIds: [labTestId = ''] }: Billed, code: string, value: string) {
  const faiz = await desk.as(staff('faiz'));
  // The latest id comes from the other computer's own copy, so the save builds on what that
  // computer knows and not on the window's work.
  const { state } = await desk.lab.test(faiz, labTestId);
  await desk.lab.save(faiz, {
    labTestId,
    expectedLatestId: state.latestId,
    results: [{ code, value, calculatedOverride: false, markOverride: null }],
    remark: '',
  });
}

it('blocks a test that two computers worked on until a user has chosen which work is valid', async () => {
  const { page } = work;
  const celin = await desk.bill('Celin Jose', { codes: ['TSH'] });
  const [tsh] = celin.labTestIds;
  await desk.share();
  await open('Enter results', 'Celin Jose');
  // Both values must be entered between the two calls of `desk.share()`. If the work were shared
  // in between, one computer would already know the other's value, and there would be no conflict
  // to resolve.
  await enterApart(celin, 'TSH', '2.4');
  await page.getByRole('row', { name: 'TSH test' }).getByRole('button', { name: 'Enter results' }).click();
  await page.getByRole('region', { name: 'Entry' }).getByRole('textbox').first().fill('24');
  // No save button is pressed. The value must survive leaving the entry with Escape, and the row
  // then counts 1 of 1.
  await page.keyboard.press('Escape');
  await page.getByRole('row', { name: 'TSH test' }).getByText('In progress · 1 of 1').waitFor();
  await desk.share();
  await page.getByText('Worked on two computers').first().waitFor();
  // Sorted, so that the order of the chains doesn't matter. The values sort as text: '2.4' comes
  // before '24' because the point precedes the digit 4. Without a conflict `chains` is null, and
  // the comparison fails.
  expect((await held(tsh)).chains?.map(({ results }) => results[0]?.value).sort()).toEqual(['2.4', '24']);

  await page.getByRole('button', { name: 'Choose which stands' }).click();
  // Found by the person and not by the work's number. Choosing the other computer's 2.4 shows that
  // the window gives up its own 24.
  const theirs = page.getByRole('region', { name: /^Work \d/ }).filter({ hasText: 'Faiz Kunnath' });
  await theirs.getByRole('button', { name: 'Choose this one' }).click();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  // Passes the choice on to the other computer, whose copy is checked at the end.
  await desk.share();
  await page
    .getByRole('row', { name: 'TSH test' })
    .getByRole('button', { name: /^TSH values: 2\.4/ })
    .waitFor();
  // The button that was pressed has disappeared, and the next one has the focus.
  await page.getByRole('button', { name: 'Continue' }).and(page.locator(':focus')).waitFor();
  const { chains, state } = await held(tsh);
  expect([chains, state.stage, state.results[0]?.value]).toEqual([null, 'in-progress', '2.4']);
  expect((await desk.lab.test(await desk.as(staff('faiz')), tsh ?? '')).state.results[0]?.value).toBe('2.4');
});
