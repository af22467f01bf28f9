import * as fc from 'fast-check';
import { type Call, one, PACE, type Pace, type Recorded, type Typist, testByHeart } from '../../test/by-heart.ts';

/**
 * For each list, what the steps "find:0" to "find:2" search for, and the row that the user means. "arrow:0" searches for the
 * same, but goes on with ↓. So does "seen:0", after the user has looked at the rows. The list of results to enter hides the last
 * patient.
 */
const PATIENTS = [
  ['4', 'R1-004'],
  ['2', 'R1-002'],
  ['patient 6', 'R1-006'],
] as const;
const FOUND = {
  Enter: PATIENTS,
  Collect: PATIENTS,
  Run: [
    ['uric', 'URIC'],
    ['lipid', 'LIPID'],
    ['fbs', 'FBS'],
  ],
} as const;

type Phrase = Pace & { list: keyof typeof FOUND; row: number; keys: string[] };

/** Leaves the open record, sometimes moves along the list, and enters a record again. */
const ROUND = fc.tuple(
  one(
    'Escape',
    'Escape Escape',
    'look:zzq Escape',
    'look:patient Escape',
    'look:3 Escape Escape',
    'stay',
    'find:0',
    'find:0 find:1',
    'find:2',
    'arrow:0',
    'arrow:1',
    'seen:0',
    'seen:1',
  ),
  one('', '', 'ArrowDown', 'ArrowUp', 'ArrowDown ArrowDown'),
  one('Enter value', 'Enter Enter value', 'Space value', 'Enter', 'Enter Enter', 'value'),
);
const PHRASE: fc.Arbitrary<Phrase> = fc.record({
  ...PACE,
  list: one('Enter', 'Run', 'Collect'),
  row: fc.nat(4),
  keys: fc
    .tuple(one('', 'Enter value', 'Enter value value'), fc.array(ROUND, { minLength: 1, maxLength: 3 }))
    .map(ways => ways.flat(2).join(' ').split(' ').filter(Boolean)),
});

async function type(user: Typist, { list, row, keys }: Phrase): Promise<void> {
  async function lookFor(word: string) {
    await user.scene.getByRole('searchbox').first().click();
    await user.press('Control+a', ...word);
  }
  await user.open(`laboratory/by-heart/${list}`, row);
  await user.note('works in', list);
  let value = 20;
  for (const key of keys) {
    if (user.looksUp) return;
    // The list of samples to collect has no values to type.
    if (key === 'value' && list === 'Collect') continue;
    if (key.startsWith('look:')) await lookFor(key.slice('look:'.length));
    else if (key === 'stay') {
      // Samples are collected without leaving the open record first. Between values, arrow keys would only lead to the next value.
      if (list !== 'Collect') await user.press('Escape');
    } else if (/^(find|arrow|seen):/.test(key)) {
      const [word, found] = FOUND[list][Number(key.at(-1)) as 0 | 1 | 2];
      await lookFor(word);
      const isSeen = key.startsWith('seen');
      // Even late responses have arrived after this time.
      if (isSeen) await user.wait(3000);
      await user.mean(isSeen ? (await user.listRows())[0] : found);
      await user.press(key.startsWith('find') ? 'Enter' : 'ArrowDown');
    } else if (key === 'value') {
      await user.note('types', String(value));
      await user.press(...String(value++), 'Enter');
    } else {
      const rows = await user.listRows();
      // The user's own row has left the list, so the user looks at the screen to choose another one.
      if (key !== 'Escape' && rows.length > 0 && !rows.includes(user.own)) return;
      if (key.startsWith('Arrow')) await user.mean(rows[rows.indexOf(user.own) + (key === 'ArrowDown' ? 1 : -1)]);
      await user.press(key);
    }
  }
}

/**
 * A run counts as one row, so a mix-up of patients within a run isn't noticed. Nobody means to collect a sample while entering
 * results.
 */
function findRecorded(calls: readonly Call[]): Recorded[] {
  let own = '';
  let list = '';
  const typedFor = new Map<string, string>();
  return calls.flatMap(({ name, args }) => {
    if (name === 'works in') list = String(args[0]);
    if (name === 'means') own = String(args[0]);
    if (name === 'types') typedFor.set(String(args[0]), own);
    const sampleOf = list === 'Collect' ? own : undefined;
    if (name === 'collect') return (args[0] as string[]).map(id => ({ what: 'the sample', id, meant: sampleOf }));
    if (name !== 'save') return [];
    const [id, , results] = args as [string, unknown, { value: string }[]];
    // Every typed value has two digits. Two values may have been typed into the same box.
    const typed = results.flatMap(({ value }) => value.match(/\d\d/g) ?? []);
    return typed.map(what => ({ what, id, meant: typedFor.get(what) }));
  });
}

testByHeart({
  title: 'typing without looking records nothing for another patient',
  scene: 'laboratory/by-heart/Enter',
  phrases: PHRASE,
  usual: 24,
  type,
  findRecorded,
});
