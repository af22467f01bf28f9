/*
 * Hands `lookAtScenes` a filter that keeps only scenes starting with `laboratory/`.
 */
import { test } from 'vitest';
import { lookAtScenes, SCENES_TIMEOUT } from '../test/look-at-scenes.ts';

test('every scene of the laboratory pages is readable and accessible', { timeout: SCENES_TIMEOUT }, () =>
  lookAtScenes(scene => scene.startsWith('laboratory/')),
);
