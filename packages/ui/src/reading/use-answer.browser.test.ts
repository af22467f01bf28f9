import { expect, test } from 'vitest';
import { openScene } from '../../test/scene.ts';

// Readings are numbered in the order in which they were asked for.
test.for([
  [['Answer 1'], 'answer Monday 1, refusal null, last Monday 1'],
  // The newest counts, in whatever order the answers come.
  [['Next round', 'Answer 2', 'Answer 1'], 'answer Monday 2, refusal null, last Monday 2'],
  [['Next round', 'Answer 1'], 'answer null, refusal null, last null'],
  // A refusal leaves what was read, until a reading is answered again.
  [['Answer 1', 'Next round', 'Refuse 2'], 'answer Monday 1, refusal OFFLINE, last Monday 1'],
  [['Refuse 1', 'Next round', 'Answer 2'], 'answer Monday 2, refusal null, last Monday 2'],
  // Nothing of one day is the answer for the other.
  [['Answer 1', 'Go to Tuesday'], 'answer null, refusal null, last Monday 1'],
  [['Go to Tuesday', 'Answer 1'], 'answer null, refusal null, last null'],
  [['Answer 1', 'Go to Tuesday', 'Refuse 2'], 'answer null, refusal OFFLINE, last Monday 1'],
  // A change shows at once, is not undone by a reading that began before it, and gives way to the next one.
  [['Answer 1', 'Next round', 'Change', 'Answer 2'], 'answer Monday 1 changed, refusal null, last Monday 1 changed'],
  [['Answer 1', 'Change', 'Answer 2'], 'answer Monday 1, refusal null, last Monday 1'],
] as const)('%j reads "%s"', async ([presses, shown]) => {
  const scene = await openScene('reading/answer/TwoDays', { asShipped: true });
  for (const name of presses) await scene.getByRole('button', { name, exact: true }).click();
  await expect.poll(() => scene.locator('output').textContent()).toBe(shown);
});

test('the shell hears how each reading ended, and nothing while one is under way', async () => {
  const scene = await openScene('reading/answer/TwoDays', { asShipped: true });
  for (const name of ['Answer 1', 'Next round', 'Refuse 2', 'Go to Tuesday', 'Refuse 3']) {
    await scene.getByRole('button', { name, exact: true }).click();
  }
  await expect.poll(() => scene.calls('reportReadProblem')).toEqual([[false], [true], [true]]);
});
