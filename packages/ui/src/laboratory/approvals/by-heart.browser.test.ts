import * as fc from 'fast-check';
import { SIX_INVOICES } from '../../../page/made-up-approvals.ts';
import { type Call, one, PACE, type Pace, type Recorded, type Typist, testByHeart } from '../../../test/by-heart.ts';

/** The ids of the waiting tests, for each row of the list. */
const TESTS = new Map(SIX_INVOICES.map((views, index) => [`R1-00${index + 1}`, views.map(({ labTestId }) => labTestId)]));
const ROWS = [...TESTS.keys()];
const PASSWORD = 'ba1';
const COLLEAGUES_NOTE = 'From a colleague';

type Phrase = Pace & {
  row: number;
  keys: string[];
  /** A colleague decides some tests of the clicked row, or of a row below it. */
  colleague: { afterMs: number; below: number; tests: number[] } | null;
};

/** Enters an invoice, sometimes decides tests, and leaves it for another one. */
const ROUND = fc.tuple(
  one(
    'Enter',
    'Enter approve',
    'Enter approve approve',
    'Enter send-back',
    'Enter send-back approve',
    'Enter next-test approve',
    'Enter next-test Space approve',
    'Enter approve next-test Space approve',
  ),
  one('Escape', 'Escape', 'Escape Escape'),
  one('', 'ArrowDown', 'ArrowDown', 'ArrowUp', 'ArrowDown ArrowDown'),
);
const PHRASE: fc.Arbitrary<Phrase> = fc.record({
  ...PACE,
  row: fc.nat(5),
  keys: fc.array(ROUND, { minLength: 1, maxLength: 3 }).map(rounds => [...rounds.flat(), 'Enter approve'].join(' ').split(/ +/)),
  colleague: fc.option(
    fc.record({ afterMs: fc.nat(5000), below: one(0, 0, 1), tests: fc.subarray([0, 1, 2], { minLength: 1 }) }),
  ),
});

async function type(user: Typist, { row, keys, colleague }: Phrase): Promise<void> {
  const { scene } = user;
  await user.open('laboratory/approvals/ByHeart', row);
  if (colleague) {
    const { afterMs, below, tests } = colleague;
    const ids = TESTS.get(ROWS[row + below] ?? '')?.filter((_, index) => tests.includes(index)) ?? [];
    await scene.evaluate(
      ([ids, afterMs, note]) => {
        // If the phrase ends before this, `window.madeUp` already belongs to the next one.
        const { madeUp } = window;
        setTimeout(async () => {
          await Promise.allSettled(ids.map(id => madeUp?.bridge.api.sendBack(id, note)));
          madeUp?.finishSync();
        }, afterMs);
      },
      [ids, afterMs, COLLEAGUES_NOTE] as const,
    );
  }
  /** How many tests of each row the user still expects to decide. */
  const left = new Map([...TESTS].map(([row, ids]) => [row, ids.length]));
  /** The list shows which tests are waiting, separated by dots. A colleague may have decided some of them. */
  async function countTests(): Promise<void> {
    const row = await scene.locator(`[data-row][aria-label^="${user.own}"]`).innerText();
    left.set(user.own, Math.min(left.get(user.own) ?? 0, row.split(' · ').length));
  }

  /** After the last test, the user looks which invoice has opened. Nobody knows this by heart. */
  async function lookAtNext(): Promise<void> {
    await user.wait(3000);
    await user.mean(await user.openRow());
    await countTests();
    if ((await scene.locator('[data-chooser]:focus').count()) === 0) await user.press('Enter');
  }
  async function decide(...typed: string[]): Promise<void> {
    await user.press(...typed, 'Enter');
    // Nobody types on before the dialog has closed. Users who wait for this also see messages.
    for (let isSaving = true, waits = 0; isSaving && waits < 10; waits++) {
      await user.wait(300);
      isSaving = (await scene.locator('dialog:modal:not(:has([role=alert]))').count()) > 0;
    }
    const tests = (left.get(user.own) ?? 0) - 1;
    left.set(user.own, tests);
    if (tests <= 0 && !user.looksUp) await lookAtNext();
  }

  for (const key of keys) {
    if (user.looksUp) return;
    if (key === 'approve') await decide('a', ...PASSWORD);
    else if (key === 'send-back') await decide('b', 'x');
    else if (key === 'next-test') await user.press('ArrowDown');
    else {
      if (key.startsWith('Arrow')) {
        const rows = await user.listRows();
        const at = ROWS.indexOf(user.own);
        const others = key === 'ArrowDown' ? ROWS.slice(at + 1) : ROWS.slice(0, at).reverse();
        await user.mean(others.find(row => rows.includes(row)));
      }
      if (key === 'Enter') await countTests();
      await user.press(key);
    }
  }
}

function findRecorded(calls: readonly Call[]): Recorded[] {
  let meant = '';
  return calls.flatMap(({ name, args }) => {
    if (name === 'means') meant = String(args[0]);
    if (name === 'approve' && args[1] === PASSWORD)
      return (args[0] as { labTestId: string }[]).map(({ labTestId: id }) => ({ what: 'the approval', id, meant }));
    if (name === 'sendBack' && args[1] !== COLLEAGUES_NOTE) return [{ what: 'the note', id: String(args[0]), meant }];
    return [];
  });
}

testByHeart({
  title: 'typing without looking approves nothing and sends nothing back for another patient',
  scene: 'laboratory/approvals/ByHeart',
  phrases: PHRASE,
  usual: 12,
  type,
  findRecorded,
});
