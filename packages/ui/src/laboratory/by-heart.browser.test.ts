// Types random sequences of keys on the bench's lists, as people do who don't look at the screen. Checks that nothing is recorded
// for the wrong patient. With PHRASES=3000 it tries 3000 sequences, and prints the mistakes instead of failing.
import * as fc from 'fast-check';
import { expect, test } from 'vitest';
import { at } from '../../page/made-up-invoices.ts';
import { drawn, openScene, type SceneWindow } from '../../test/scene.ts';

const { PHRASES } = process.env;
const WINDOWS = 4;

/** For each list, the text that the step "find" searches for, and the row that Enter then opens. */
const FOUND = { Enter: ['4', 'R1-004'], Collect: ['4', 'R1-004'], Run: ['uric', 'URIC'] } as const;

type Phrase = { list: keyof typeof FOUND; row: number; lateMs: number; keys: string[] };

const one = <Way>(...ways: Way[]) => fc.constantFrom(...ways);
/** Leaves the open record, sometimes moves along the list, and enters a record again. */
const ROUND = fc.tuple(
  one('Escape', 'Escape Escape', 'look:zzq Escape', 'look:patient Escape', 'look:3 Escape Escape', 'find'),
  one('', '', 'ArrowDown', 'ArrowUp', 'ArrowDown ArrowDown'),
  one('Enter value', 'Enter Enter value', 'Space value', 'Enter', 'Enter Enter'),
);
const PHRASE: fc.Arbitrary<Phrase> = fc.record({
  list: one('Enter', 'Run', 'Collect'),
  row: fc.nat(4),
  lateMs: one(0, 300),
  keys: fc
    .tuple(one('', 'Enter value', 'Enter value value'), fc.array(ROUND, { minLength: 1, maxLength: 3 }))
    .map(ways => ways.flat(2).join(' ').split(' ').filter(Boolean)),
});

/** Types a sequence of keys in a new lab. Notes which row the user means, next to the requests that record something. */
async function type(scene: SceneWindow, { list, row, lateMs, keys }: Phrase): Promise<void> {
  const note = (name: string, detail: string) =>
    scene.evaluate(([name, detail]) => window.madeUp?.bridge.note(name, detail), [name, detail] as const);
  const press = async (key: string, ms = 350) => {
    await scene.keyboard.press(key);
    await scene.clock.runFor(ms);
    await drawn(scene);
  };
  async function lookFor(word: string) {
    await scene.getByRole('searchbox').first().click();
    for (const key of ['Control+a', ...word]) await press(key, 100);
  }
  const rows = scene.locator('[data-row]:not([aria-disabled])');
  const listed = () => rows.evaluateAll(rows => rows.map(row => row.ariaLabel?.split(' ')[0] ?? ''));
  let own = '';
  async function mean(whom: string | undefined) {
    own = whom ?? own;
    await note('means', own);
  }

  await scene.evaluate(address => {
    // `window.name` stores which row was open last.
    window.name = '';
    return window.showScene(address);
  }, `laboratory/by-heart/${list}`);
  await scene.answerLate(lateMs);
  await scene.clock.runFor(3000);
  const place = row % (await rows.count());
  await mean((await listed())[place]);
  await rows.nth(place).click();
  await scene.clock.runFor(700);

  let value = 20;
  for (const key of keys) {
    // A message or a question makes the user look at the screen, which ends the blind typing.
    if ((await scene.locator('[role=alert]:popover-open, dialog:modal, [data-question]').count()) > 0) break;
    // The list of samples to collect has no values to type.
    if (key === 'value' && list === 'Collect') continue;
    if (key.startsWith('look:')) await lookFor(key.slice('look:'.length));
    else if (key === 'find') {
      const [word, found] = FOUND[list];
      await lookFor(word);
      await mean(found);
      await press('Enter');
    } else if (key === 'value') {
      await note('types', String(value));
      for (const digit of String(value++)) await press(digit, 100);
      await press('Enter');
    } else {
      const all = await listed();
      // The user's own row has left the list, so the user looks at the screen to choose another one.
      if (key !== 'Escape' && all.length > 0 && !all.includes(own)) break;
      if (key.startsWith('Arrow')) await mean(all[all.indexOf(own) + (key === 'ArrowDown' ? 1 : -1)]);
      await press(key);
    }
  }
  await scene.clock.runFor(4000);
  await drawn(scene);
}

/**
 * Lists what was recorded, and which row was meant. A run counts as one row, so a mix-up of patients within a run isn't noticed.
 */
async function recordedIn(scene: SceneWindow): Promise<{ what: string; labTestId: string; meant: string | undefined }[]> {
  let own = '';
  const typedFor = new Map<string, string>();
  const calls = await scene.evaluate(() => window.madeUp?.bridge.calls ?? []);
  return calls.flatMap(({ name, args }) => {
    if (name === 'means') own = String(args[0]);
    if (name === 'types') typedFor.set(String(args[0]), own);
    if (name === 'collect') return (args[0] as string[]).map(labTestId => ({ what: 'the sample', labTestId, meant: own }));
    if (name !== 'save') return [];
    const [labTestId, , results] = args as [string, unknown, { value: string }[]];
    // Every typed value has two digits. Two values may have been typed into the same box.
    const typed = results.flatMap(({ value }) => value.match(/\d\d/g) ?? []);
    return typed.map(what => ({ what, labTestId, meant: typedFor.get(what) }));
  });
}

/** Whether a row stands for the patient or the catalog test of this lab test. */
const isOf = (row: string | undefined, labTestId: string) => {
  const [number, code] = labTestId.split(' ');
  return row === `R1-00${number}` || row === code;
};

const tries = Number(PHRASES ?? 12);
test('typing without looking records nothing for another patient', { timeout: 60_000 + 1000 * tries }, async () => {
  const phrases = await fc.sample(PHRASE, { seed: 31, numRuns: tries });
  let recorded = 0;
  const wrong = new Set<string>();
  async function typeThem() {
    const scene = await openScene('laboratory/by-heart/Enter', { clockAt: at('12:30'), asShipped: true });
    for (let phrase = phrases.pop(); phrase; phrase = phrases.pop()) {
      await type(scene, phrase);
      for (const { what, labTestId, meant } of await recordedIn(scene)) {
        recorded++;
        const { list, row, lateMs, keys } = phrase;
        if (!isOf(meant, labTestId))
          wrong.add(`${list}, row ${row}, ${lateMs} ms: ${keys.join(' ')}\n  ${what} of ${labTestId}, meant for ${meant}`);
      }
    }
  }
  await Promise.all(Array.from({ length: WINDOWS }, typeThem));
  expect(recorded).toBeGreaterThan(0);
  if (PHRASES) console.log([`${wrong.size} found`, ...wrong].join('\n'));
  else expect([...wrong]).toEqual([]);
});
