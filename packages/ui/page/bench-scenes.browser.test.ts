import { test } from 'vitest';
import { lookAtScenes, SCENES_TIMEOUT } from '../test/look-at-scenes.ts';

test('every scene of the bench can be read and used by everyone', { timeout: SCENES_TIMEOUT }, () =>
  lookAtScenes(scene => scene.startsWith('laboratory/')),
);
