import { expect, test } from 'vitest';
import { openScene } from '../../test/scene.ts';

test('a refused file is told and leaves the picture chosen before', async () => {
  const scene = await openScene('records/record-form/Picture');
  const said = scene.getByRole('status');
  const choose = (mimeType: string, bytes: number) =>
    scene.getByLabel('Logo').setInputFiles({ name: 'logo', mimeType, buffer: Buffer.alloc(bytes, 'a') });
  await choose('image/png', 3);
  await expect.poll(() => said.innerText()).toBe('image/png YWFh');
  await choose('image/gif', 3);
  await expect.poll(() => said.innerText()).toBe('That file isn’t a PNG or JPEG picture. Choose another.');
  await choose('image/png', 1_048_577);
  await expect.poll(() => said.innerText()).toBe('That picture is over 1 MB. Choose a smaller one.');
  await choose('image/jpeg', 1_048_576);
  await expect.poll(() => said.innerText()).toMatch(/^image\/jpeg YWFh/);
});
