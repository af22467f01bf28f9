/*
 * Checks where the keyboard focus and typed characters go while a user moves between the list of
 * runs, its search box and the grid of the open run. The tests all start from the scene
 * `laboratory/by-run/Waiting`, in which CBC opens by itself. Where the order of events matters, a
 * test holds a back-end call by its name, acts while the call is waiting, and then answers or
 * refuses it. The focus is compared by label: `R1-001 Glucose, fasting` is a value field in a
 * grid, while `FBS Glucose, fasting` is a row of the list.
 */
import { expect, test } from 'vitest';
import { BLOOD_COUNT, GLUCOSE, labSource, record, result, runTest } from '../../../page/made-up-bench.ts';
import { worklistTest } from '../../../page/made-up-worklist.ts';
import { pickChoice } from '../../../test/pick-choice.ts';
import { lookUp, openScene, type SceneWindow } from '../../../test/scene.ts';

/**
 * Gives null if the focused element has no `aria-label`. Where the focus moves only after a run
 * has loaded, tests have to poll this instead of reading it once.
 */
const focused = (scene: SceneWindow) => scene.evaluate(() => document.activeElement?.getAttribute('aria-label'));
/**
 * The name matches as a part of the label, so `FBS` finds the row `FBS Glucose, fasting`. The
 * lookup is limited to the list, so that a button in the open grid can’t match.
 */
const run = (scene: SceneWindow, name: string) => scene.getByRole('list', { name: 'Runs' }).getByRole('button', { name });
/**
 * Only the open run has a grid, so a count of 1 or 0 tells whether the run with this code is open.
 */
const grid = (scene: SceneWindow, code: string) => scene.getByRole('table', { name: `${code} run` });

async function openByRun(options?: Parameters<typeof openScene>[1]) {
  const scene = await openScene('laboratory/by-run/Waiting', options);
  // Without this wait, a test could act before the first run has opened. The wait needs the run’s
  // rows, so a test that holds `run` from the start calls `openScene` itself.
  await grid(scene, 'CBC').waitFor();
  return scene;
}

test('the run with the most samples opens by itself, but only a run that the user chooses gets the focus', async () => {
  const scene = await openByRun();
  // The screen opens its first run with `asks` at 0, which leaves the focus where it was.
  expect(await focused(scene)).toBe(null);
  const listed = await scene.getByRole('list', { name: 'Runs' }).getByRole('button').allInnerTexts();
  // Line breaks inside a row are collapsed to single spaces before comparing. A row names its
  // sent-back samples only if none is late.
  expect(listed.map(text => text.replace(/\s+/g, ' '))).toEqual([
    'CBC Complete blood count 3 samples Haematology',
    'FBS Glucose, fasting 1 sample Biochemistry 1 STAT 1 late',
    'URINE Urine routine 1 sample Clinical pathology 1 sent back',
  ]);
  // A click raises `asks` from 0 to 1, and this moves the focus into the grid.
  await run(scene, 'FBS').click();
  await expect.poll(() => focused(scene)).toBe('R1-001 Glucose, fasting');
});

test('a value typed after a click where the chosen run is still opening isn’t entered for the first patient', async () => {
  const scene = await openByRun();
  // `nth` counts from 0, so this is the tenth field. Its position is measured now, because the
  // grid of CBC is gone once FBS has been chosen.
  const third = await grid(scene, 'CBC').getByRole('textbox').nth(9).boundingBox();
  await scene.hold('run');
  await run(scene, 'FBS').click();
  // `run` is still held, so this click lands where the CBC field was, before FBS has any field to
  // show.
  await scene.mouse.click(third?.x ?? 0, third?.y ?? 0);
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  await scene.answer('run', [runTest(1, GLUCOSE)]);
  await grid(scene, 'FBS').waitFor();
  await scene.keyboard.type('92');
  expect(await scene.getByRole('textbox', { name: 'R1-001 Glucose, fasting' }).inputValue()).toBe('');
});

test('a search hides the open run, and later shows it again without moving the focus into it', async () => {
  const scene = await openByRun();
  const search = scene.getByRole('searchbox', { name: 'Search runs' });
  await search.fill('CBC');
  await scene.keyboard.press('Enter');
  // The run is open already. Enter still moves the focus into its values.
  await expect.poll(() => focused(scene)).toBe('R1-001 Haemoglobin');
  // `BIO` matches the department Biochemistry, not a code. It hides CBC, so Enter opens FBS, the
  // only run found.
  await search.fill('BIO');
  await grid(scene, 'CBC').waitFor({ state: 'detached' });
  await scene.keyboard.press('Enter');
  await expect.poll(() => focused(scene)).toBe('R1-001 Glucose, fasting');
  await search.fill('x');
  await scene.getByText('No run matches “x”.').waitFor();
  await scene.getByText('0 runs').waitFor();
  // Escape empties the search. FBS is listed again and reappears, but `asks` was reset to 0 while
  // it was hidden, so the focus stays in the search box.
  await scene.keyboard.press('Escape');
  await grid(scene, 'FBS').waitFor();
  expect(await search.inputValue()).toBe('');
  expect(await search.evaluate(box => box === document.activeElement)).toBe(true);
  // Enter leads to the row of the user's own run, not to the first row. It does not lead into a value, because the next digits
  // may be another patient's.
  await scene.keyboard.press('Enter');
  expect(await focused(scene)).toBe('FBS Glucose, fasting');
  // The focus is on the row now. After `lookUp`, a second Enter goes on from there into the value.
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  await expect.poll(() => focused(scene)).toBe('R1-001 Glucose, fasting');
});

test('End and Home open no other run while a patient’s name or a value has the focus', async () => {
  const scene = await openByRun();
  for (const part of [
    scene.getByRole('rowheader').first().getByRole('button'),
    scene.getByRole('textbox', { name: 'R1-001 Haemoglobin' }),
    scene.getByRole('textbox', { name: 'R1-001 Mean cell volume' }),
  ])
    for (const key of ['End', 'Home']) {
      // CBC is the first row, so End is the key that could lead to another run, URINE. The grid is
      // checked after each key, for both keys in all three places.
      await part.press(key);
      expect(await grid(scene, 'CBC').count()).toBe(1);
    }
});

test('a run that a search has found opens with Tab, ↓ and Enter', async () => {
  const scene = await openByRun();
  // This search hides CBC, so no run is open when the keys are pressed.
  await scene.getByRole('searchbox', { name: 'Search runs' }).fill('FBS');
  for (const key of ['Tab', 'ArrowDown', 'Enter']) await scene.keyboard.press(key);
  await expect.poll(() => focused(scene)).toBe('R1-001 Glucose, fasting');
});

test('if Enter is pressed twice by accident in the search, the next value typed is the first patient’s', async () => {
  const scene = await openByRun({ clockAt: '2026-11-08T07:00:00Z' });
  await scene.getByRole('searchbox', { name: 'Search runs' }).fill('cbc');
  for (const key of ['Enter', 'Enter', '1', '3']) {
    await scene.keyboard.press(key);
    // Moves the scene’s clock on by 150 ms after each key, so the two presses of Enter count as
    // close together. If the second one acted inside the grid, `13` could miss the first field.
    await scene.clock.runFor(150);
  }
  expect(await scene.getByRole('textbox', { name: 'R1-001 Haemoglobin' }).inputValue()).toBe('13');
});

test('an emptied search keeps the focus, even if the run that it found appears only now', async () => {
  const scene = await openByRun();
  const search = scene.getByRole('searchbox', { name: 'Search runs' });
  await scene.hold('run');
  await search.fill('FBS');
  // Enter chooses FBS while its rows are still held, and Escape then empties the search. The grid
  // thus appears only after the user has returned to searching, and must not take the focus.
  for (const key of ['Enter', 'Escape']) await scene.keyboard.press(key);
  await scene.answer('run', [runTest(1, GLUCOSE)]);
  await grid(scene, 'FBS').waitFor();
  await scene.keyboard.type('URINE');
  expect(await search.inputValue()).toBe('URINE');
});

test('an arrow key in an emptied search does not skip an open question, and after the last run Enter leads into no value', async () => {
  const scene = await openByRun();
  const arrowFromSearch = async () => {
    await scene.getByRole('searchbox', { name: 'Search runs' }).click();
    await scene.keyboard.press('ArrowDown');
    return focused(scene);
  };
  await run(scene, 'FBS').click();
  await scene.getByRole('textbox', { name: 'R1-001 Glucose, fasting' }).fill('7200');
  await scene.keyboard.press('Enter');
  await scene.getByText('Is 7200 right').waitFor();
  // FBS is the second of three runs, so without the open question the arrow key could have moved
  // on to URINE.
  expect([await arrowFromSearch(), await grid(scene, 'FBS').count()]).toEqual(['Search runs', 1]);

  await run(scene, 'URINE').click();
  await grid(scene, 'URINE').waitFor();
  // URINE is the last run, so there is no next one to open.
  expect(await arrowFromSearch()).toBe('Search runs');
  // With an empty search, Enter calls `leadBack`. It reports that nothing was opened, which brings
  // up the notice, and goes to the run’s row at most.
  await scene.keyboard.press('Enter');
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
});

test('after the user has left a run, an abandoned search still leads back to its row', async () => {
  const scene = await openByRun();
  await run(scene, 'FBS').click();
  await expect.poll(() => focused(scene)).toBe('R1-001 Glucose, fasting');
  // Closing the run stores its id in `left`. Enter in the empty search box uses this id when no
  // run is open.
  await scene.keyboard.press('Escape');
  await grid(scene, 'FBS').waitFor({ state: 'detached' });
  async function giveUpSearch() {
    await scene.getByRole('searchbox', { name: 'Search runs' }).fill('zzq');
    for (const key of ['Escape', 'Enter']) await scene.keyboard.press(key);
    return focused(scene);
  }
  // The count of 0 tables shows that Enter only went to the row and did not open the run again.
  expect([await giveUpSearch(), await scene.getByRole('table').count()]).toEqual(['FBS Glucose, fasting', 0]);

  // Once this run has nothing left to fill in, no other run takes its place.
  await scene.hold('worklist');
  await scene.finishSync();
  // The new worklist contains CBC alone, so the row that `left` points to no longer exists and the
  // focus stays in the search box.
  await scene.answer('worklist', [worklistTest(1, 'Haematology', { test: BLOOD_COUNT })]);
  expect(await giveUpSearch()).toBe('Search runs');
  await scene.keyboard.press('Escape');
  expect(await focused(scene)).toBe('CBC Complete blood count');
});

test('Enter leads back into the run just left, and into another one only after a notice that the first is finished', async () => {
  const scene = await openByRun({ clockAt: '2026-11-08T07:00:00Z' });
  // Calls `lookUp` after each key, so that no key is ignored because it follows the previous one
  // too soon or comes before a notice was seen.
  const type = async (...keys: string[]) => {
    for (const key of keys) {
      await scene.keyboard.press(key);
      await lookUp(scene);
    }
    return focused(scene);
  };
  await run(scene, 'FBS').click();
  await lookUp(scene);
  expect(await type('Escape', 'Escape', 'Enter')).toBe('R1-001 Glucose, fasting');
  await type('Escape');
  await scene.hold('worklist');
  await scene.finishSync();
  await scene.answer('worklist', [worklistTest(1, 'Haematology', { test: BLOOD_COUNT })]);
  // FBS is missing from the new worklist, but the focus is still on its row, and Enter brings the
  // notice instead of opening CBC. Only the next Escape and Enter lead into CBC.
  expect(await type('Escape', 'Enter')).toBe('FBS Glucose, fasting');
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  expect(await type('Escape', 'Enter')).toBe('R1-001 Haemoglobin');
  // The second run is finished too, so only the search is left.
  await type('Escape');
  // No sync is needed before this answer. Closing CBC made the screen read the worklist again, and
  // that call is still held.
  await scene.answer('worklist', []);
  await lookUp(scene);
  expect(await type('Escape')).toBe('Search runs');
});

test('if Enter in the search opens a run without a value to enter, the user can search for the next run', async () => {
  const scene = await openByRun({ clockAt: '2026-11-08T07:00:00Z' });
  const search = scene.getByRole('searchbox', { name: 'Search runs' });
  await scene.hold('run');
  await search.fill('FBS');
  await scene.keyboard.press('Enter');
  // A submitted test leaves no value to enter, so the grid has no field that could take the focus
  // from the search box.
  await scene.answer('run', [runTest(1, GLUCOSE, { stage: 'submitted' })]);
  await grid(scene, 'FBS').waitFor();
  await scene.clock.runFor(1000);
  // Selects the old search text, so that `URINE` replaces `FBS`. If the focus had left the box,
  // its text would still be `FBS`.
  await scene.keyboard.press('Control+a');
  await scene.keyboard.type('URINE');
  expect([await search.inputValue(), await scene.getByText('Your last keys or clicks may not have been used.').count()]).toEqual([
    'URINE',
    0,
  ]);
});

test('in a run whose values are all typed, the focus returns to the value that was open last', async () => {
  const scene = await openByRun({ asShipped: true });
  const rows = [1, 2, 3].map(number =>
    runTest(number, BLOOD_COUNT, { results: ['HB', 'RBC', 'PCV', 'RDW'].map(code => result(code, '4')) }),
  );
  await scene.hold('run');
  await run(scene, 'FBS').click();
  await run(scene, 'CBC').click();
  // The index counts the requests still waiting. FBS was chosen first and is never answered, so
  // CBC is at 1. In the next round two requests for FBS are waiting, and CBC is at 2.
  await scene.answer('run', rows, 1);
  await scene.getByRole('textbox', { name: 'R1-002 Red cells' }).fill('4.5');
  await run(scene, 'FBS').click();
  await run(scene, 'CBC').click();
  await scene.answer('run', rows, 2);
  await expect.poll(() => focused(scene)).toBe('R1-002 Red cells');
});

test('in a reopened run the focus goes to where the user typed last, past a patient whom they had skipped', async () => {
  const scene = await openByRun();
  const haemoglobin = (number: number) => scene.getByRole('textbox', { name: `R1-00${number} Haemoglobin` });
  await haemoglobin(2).click();
  // Patient 1 stays empty. A rule that went to the first empty value would therefore pick R1-001,
  // not the expected R1-002.
  await haemoglobin(2).fill('13.2');
  await run(scene, 'FBS').click();
  await expect.poll(() => focused(scene)).toBe('R1-001 Glucose, fasting');
  await run(scene, 'CBC').click();
  await expect.poll(() => focused(scene)).toBe('R1-002 Haemoglobin');
  // A click without typing does not change the place to which the focus returns.
  await haemoglobin(3).click();
  await scene.evaluate(() => window.showScene('laboratory/by-run/Waiting'));
  await run(scene, 'CBC').click();
  await expect.poll(() => focused(scene)).toBe('R1-002 Haemoglobin');
});

test('if no empty value follows the one typed last, a reopened run starts at its first empty value', async () => {
  const scene = await openByRun({ asShipped: true });
  // Only patient 3 has a value already. Typing 93 there leaves no empty field after it, so the
  // second round has to start again at R1-001.
  const last = runTest(3, GLUCOSE, { results: [result('GLUF', '92')] });
  await scene.hold('run');
  // In the second round the request of the other run is still waiting, so the index of this one is 1.
  for (const which of [0, 1]) {
    await run(scene, 'FBS').click();
    await scene.answer('run', [runTest(1, GLUCOSE), runTest(2, GLUCOSE), last], which);
    await expect.poll(() => focused(scene)).toBe('R1-001 Glucose, fasting');
    await scene.getByRole('textbox', { name: 'R1-003 Glucose, fasting' }).fill('93');
    await run(scene, 'CBC').click();
  }
});

test('another run opens once the typed values are saved, after one warning about a value that can’t be', async () => {
  const scene = await openByRun({ held: ['save'] });
  await scene.getByRole('textbox', { name: 'R1-001 Haemoglobin' }).fill('13.2');
  await run(scene, 'FBS').click();
  // The save is still held, so FBS must not be open yet.
  expect(await grid(scene, 'FBS').count()).toBe(0);
  await scene.answer('save', record('1 CBC', 'saved'));
  await grid(scene, 'FBS').waitFor();

  // The second character is the letter o, so this is not a number and can’t be saved.
  await scene.getByRole('textbox', { name: 'R1-001 Glucose, fasting' }).fill('9o');
  await run(scene, 'URINE').click();
  await scene.answer('save', record('1 FBS', 'saved'));
  await scene.getByText('R1-001 Glucose, fasting 9o is not saved.').waitFor();
  // The unsaved value is also reported to the frame, because another screen would lose it too.
  expect([await focused(scene), (await scene.calls('reportDraft')).at(-1)]).toEqual(['FBS Glucose, fasting', [true]]);
  // What the user types next was meant for the other run. It is ignored until they have seen the warning.
  await scene.keyboard.press('Escape');
  await lookUp(scene);
  // URINE follows FBS in the list, so the arrow key asks for it again. It now opens without a
  // second warning.
  await scene.keyboard.press('ArrowDown');
  await grid(scene, 'URINE').waitFor();
});

test.each([
  ['URINE', 'another one'],
  ['CBC', 'the open one itself'],
])('if several runs are chosen while the open one is being saved, the last one opens: %s, %s', async last => {
  const scene = await openByRun({ held: ['save'] });
  await scene.getByRole('textbox', { name: 'R1-001 Haemoglobin' }).fill('13.2');
  await run(scene, 'FBS').click();
  // The save is answered only after both clicks. In the case of CBC, the second click has to
  // cancel the move to FBS, although CBC is already open.
  await run(scene, last).click();
  await scene.answer('save', record('1 CBC', 'saved'));
  await lookUp(scene);
  await grid(scene, last).waitFor();
});

test('if saving a value takes over three seconds, another run opens after a question', async () => {
  const scene = await openByRun({ held: ['save'], clockAt: '2026-11-08T04:30:00Z' });
  await scene.getByRole('textbox', { name: 'R1-001 Haemoglobin' }).fill('13.2');
  await run(scene, 'FBS').click();
  // The save is never answered in this test, so FBS can open only through the button in the
  // question.
  await scene.clock.runFor(3000);
  await scene.getByRole('dialog', { name: 'Leave before it is saved?' }).getByRole('button', { name: 'Leave' }).click();
  await grid(scene, 'FBS').waitFor();
});

test('another run doesn’t open if the open one can’t be moved to another analyser', async () => {
  const scene = await openScene('laboratory/by-run/Waiting', { held: ['run', 'changeTestSource'] });
  const sources = [labSource('a', 'Analyser, main bench'), labSource('b', 'Analyser, emergency')];
  await scene.answer('run', [runTest(1, BLOOD_COUNT, { source: sources[0] ?? null, sources })]);
  await pickChoice(scene, 'Runs on', 'Analyser, emergency');
  // The change of analyser is still held at this click. Its refusal then has to stop the move to
  // FBS.
  await run(scene, 'FBS').click();
  await scene.refuse('changeTestSource', 'FORBIDDEN');
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  expect(await grid(scene, 'CBC').count()).toBe(1);
});

test('a sync updates the list of runs and keeps what is typed in the open one', async () => {
  const scene = await openByRun();
  await scene.getByRole('textbox', { name: 'R1-001 Haemoglobin' }).fill('13.2');
  await scene.hold('worklist');
  await scene.finishSync();
  await scene.answer('worklist', [worklistTest(1, 'Haematology', { test: BLOOD_COUNT })]);
  await scene.getByText('1 run', { exact: true }).waitFor();
  expect(await scene.getByRole('textbox', { name: 'R1-001 Haemoglobin' }).inputValue()).toBe('13.2');
  await scene.finishSync();
  // After a failed reading the screen shows the problem but keeps the list from the last answer,
  // so CBC is still there below.
  await scene.refuse('worklist', 'INTERNAL');
  await scene.getByText('That did not work. Try again.').waitFor();
  expect((await scene.calls('reportReadProblem')).at(-1)).toEqual([true]);
  expect(await run(scene, 'CBC').count()).toBe(1);
});

test('leaving a run moves the focus to the list, and no other run opens by itself', async () => {
  const scene = await openByRun();
  await scene.getByRole('textbox', { name: 'R1-001 Haemoglobin' }).focus();
  await scene.keyboard.press('Escape');
  await scene.getByText('Choose a test to enter its results for every patient at once (↑ ↓ moves)').waitFor();
  expect(await focused(scene)).toBe('CBC Complete blood count');
  // Closing also reads the worklist again. The first run is opened only once per screen, so the
  // new answer opens nothing.
  expect(await scene.getByRole('table').count()).toBe(0);
});

test('a note below a value adds no scroll bar, which would shift the columns', async () => {
  const scene = await openScene('laboratory/by-run/Waiting');
  await scene.getByRole('textbox', { name: 'R1-002 Haemoglobin', exact: true }).fill('6.1');
  // The table’s parent is the box that would scroll. It does so if its content is higher than its
  // visible part. Without a parent the result is null, which fails the check too.
  const scrolls = await scene.getByRole('table').evaluate(({ parentElement: box }) => box && box.scrollHeight > box.clientHeight);
  expect(scrolls).toBe(false);
  await scene.getByText('HB: Severe anaemia').waitFor();
});
