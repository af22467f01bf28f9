import { expect, test } from 'vitest';
import { openScene } from '../../test/scene.ts';

// "Answer 1" responds to the first read, "Refuse 2" refuses the second one, and so on.
test.for([
  [['Answer 1'], 'answer Monday 1, refusal null, last Monday 1'],
  // The newest read counts, in whatever order the responses arrive.
  [['Next round', 'Answer 2', 'Answer 1'], 'answer Monday 2, refusal null, last Monday 2'],
  [['Next round', 'Answer 1'], 'answer null, refusal null, last null'],
  // A refused read keeps the old data until a later read succeeds.
  [['Answer 1', 'Next round', 'Refuse 2'], 'answer Monday 1, refusal OFFLINE, last Monday 1'],
  [['Refuse 1', 'Next round', 'Answer 2'], 'answer Monday 2, refusal null, last Monday 2'],
  // Data for one day is never shown for another day.
  [['Answer 1', 'Go to Tuesday'], 'answer null, refusal null, last Monday 1'],
  [['Go to Tuesday', 'Answer 1'], 'answer null, refusal null, last null'],
  [['Answer 1', 'Go to Tuesday', 'Refuse 2'], 'answer null, refusal OFFLINE, last Monday 1'],
  // `amend` shows a change immediately. An older response doesn't undo it, but the next one replaces it.
  [['Answer 1', 'Next round', 'Change', 'Answer 2'], 'answer Monday 1 changed, refusal null, last Monday 1 changed'],
  [['Answer 1', 'Change', 'Answer 2'], 'answer Monday 1, refusal null, last Monday 1'],
] as const)('after %j the hook returns "%s"', async ([presses, shown]) => {
  const scene = await openScene('reading/answer/TwoDays', { asShipped: true });
  for (const name of presses) await scene.getByRole('button', { name, exact: true }).click();
  await expect.poll(() => scene.locator('output').textContent()).toBe(shown);
});

test('the shell is told whether each read succeeded, and nothing while a read is running', async () => {
  const scene = await openScene('reading/answer/TwoDays', { asShipped: true });
  for (const name of ['Answer 1', 'Next round', 'Refuse 2', 'Go to Tuesday', 'Refuse 3']) {
    await scene.getByRole('button', { name, exact: true }).click();
  }
  await expect.poll(() => scene.calls('reportReadProblem')).toEqual([[false], [true], [true]]);
});
