/*
 * Proves on one altered scene that the accessibility check reports undersized buttons, then
 * applies the checks to scenes outside `laboratory/`.
 */
import { expect, test } from 'vitest';
import { lookAtScenes, readBarriers, SCENES_TIMEOUT } from '../test/look-at-scenes.ts';
import { openScene } from '../test/scene.ts';

test('the check finds buttons that are too small to click', async () => {
  const scene = await openScene('access/confirm-dialog/CancelInvoice');
  await scene.getByRole('main').evaluate(main => {
    // The label gives each button a name, so that size is its only problem and the exact list
    // below holds.
    const tiny = () =>
      Object.assign(document.createElement('button'), { ariaLabel: 'Tiny', style: 'display: block; width: 9px; height: 9px' });
    main.append(tiny(), tiny());
  });
  expect(await readBarriers(scene)).toEqual([expect.stringMatching(/^target-size/), expect.stringMatching(/^target-size/)]);
});

test('every scene outside the laboratory pages is readable and accessible', { timeout: SCENES_TIMEOUT }, () =>
  lookAtScenes(scene => !scene.startsWith('laboratory/')),
);
