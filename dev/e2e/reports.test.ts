// A patient's results on their way out of the lab, in the real window: what this computer's database holds after each step.
import { beforeAll, expect, it } from 'vitest';
import { DEMO_PASSWORD } from '../lab-server/src/demo/index.ts';
import { type AtWork, ask, openAtWork } from './at-work.ts';
import { type Billed, type Desk, openDesk, staff } from './desk.ts';

let work: AtWork;
let desk: Desk;
beforeAll(async () => {
  work = await openAtWork('rekha');
  desk = await openDesk(work);
  return () => desk.close();
});

const value = (code: string, text: string) => ({ code, value: text, calculatedOverride: false, markOverride: null });

/** Enters one value for each test at the other computer, and hands all of them in. */
async function handIn({ labTestIds }: Billed, ...results: readonly [code: string, text: string][]) {
  const faiz = await desk.as(staff('faiz'));
  const tests = [];
  for (const [index, labTestId] of labTestIds.entries()) {
    const [code, text] = results[index] ?? [];
    if (!code || text === undefined) throw new Error('A test has no value');
    const { state } = await desk.lab.test(faiz, labTestId);
    const { id } = await desk.lab.save(faiz, {
      labTestId,
      expectedLatestId: state.latestId,
      results: [value(code, text)],
      remark: '',
    });
    tests.push({ labTestId, expectedLatestId: id });
  }
  await desk.lab.submit(faiz, { tests });
  await desk.share();
}

const held = (labTestId: string) => ask(work.page, 'test', labTestId);

/** Types the password that the open dialog asks for. */
async function sign() {
  const { page } = work;
  await page.getByRole('textbox', { name: 'Password or PIN' }).waitFor();
  await page.keyboard.type(DEMO_PASSWORD);
  await page.keyboard.press('Enter');
}

it('releases what an approver read and signed for, and sends the rest back to the bench', async () => {
  const { page } = work;
  const asha = await desk.bill('Asha Pillai', { codes: ['FBS', 'TSH'] });
  const baiju = await desk.bill('Baiju Varghese', { codes: ['FBS'] });
  await handIn(asha, ['GLUF', '92'], ['TSH', '11.4']);
  await handIn(baiju, ['GLUF', '940']);
  await page.getByRole('button', { name: 'Approve', exact: true }).click();
  await page.getByText('3 tests waiting').waitFor();

  await page.getByRole('button', { name: /^Approve all 2 tests/ }).click();
  await page.keyboard.type('not-her-password');
  await page.keyboard.press('Enter');
  await page.getByText('That password or PIN is not right. Nothing was approved.').waitFor();
  expect(await held(asha.labTestIds[0] ?? '')).toMatchObject({ state: { stage: 'submitted' } });
  await sign();
  await page.getByText(/^2 tests of \S+ Asha Pillai approved and released\.$/).waitFor();

  // The next patient is open, and the keyboard is on the test.
  await page
    .getByRole('button', { name: /^Choose FBS of/ })
    .and(page.locator(':focus'))
    .waitFor();
  await page.keyboard.press('b');
  await page.keyboard.type('Ten times too high: look at the dilution');
  await page.keyboard.press('Enter');
  await page.getByText('Nothing waiting for approval').waitFor();

  const rekha = staff('rekha');
  for (const id of asha.labTestIds) {
    const { state, records } = await held(id);
    expect(state.stage).toBe('released');
    expect(records.at(-1)).toMatchObject({ type: 'LabTestReleased', mode: 'approved', staffId: rekha });
  }
  expect(await held(baiju.labTestIds[0] ?? '')).toMatchObject({
    state: { stage: 'in-progress', sentBackNote: 'Ten times too high: look at the dilution', results: [value('GLUF', '940')] },
  });
  await desk.share();
  const faiz = await desk.as(staff('faiz'));
  expect((await desk.lab.test(faiz, asha.labTestIds[1] ?? '')).state).toMatchObject({ stage: 'released', version: 1 });
});
