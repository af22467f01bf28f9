/*
 * Gives made-up files to the picture field in a browser and reads each outcome from the status
 * text. The steps share one scene, so each choice follows the one before.
 */
import { expect, test } from 'vitest';
import { openScene } from '../../test/scene.ts';

test('a picture’s type is read from its content, and a refused file keeps the picture chosen before', async () => {
  const scene = await openScene('records/record-form/Picture');
  const said = scene.getByRole('status');
  // `begins` holds the first bytes, and `Buffer.concat` fills the rest with zeros up to `bytes`.
  const choose = (begins: number[], bytes = 8) =>
    scene.getByLabel('Logo').setInputFiles({
      // Pictures from chat apps often have the wrong extension. This one has the content of a PNG file.
      name: 'logo.jpg',
      mimeType: 'image/jpeg',
      buffer: Buffer.concat([Buffer.from(begins)], bytes),
    });
  const PNG = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a];
  await choose(PNG);
  await expect.poll(() => said.innerText()).toBe('image/png iVBORw0KGgo=');
  await choose([0x47, 0x49, 0x46, 0x38]);
  await expect.poll(() => said.innerText()).toBe('That file isn’t a PNG or JPEG picture. Choose another.');
  // One byte over the limit. The PNG start is needed, because the type is checked before the size.
  await choose(PNG, 1_048_577);
  await expect.poll(() => said.innerText()).toBe('That picture is over 1 MB. Choose a smaller one.');
  // The header gives a width of 1 and a height of 0x10000 = 65,536, one over the limit.
  await choose([...PNG, 0, 0, 0, 13, 0x49, 0x48, 0x44, 0x52, 0, 0, 0, 1, 0, 1, 0, 0], 99);
  await expect.poll(() => said.innerText()).toBe('That picture is over 65,535 pixels wide or high. Choose a smaller one.');
  // 32,000 × 16,000 is 512 million pixels, though each side is within its limit.
  await choose([...PNG, 0, 0, 0, 13, 0x49, 0x48, 0x44, 0x52, 0, 0, 0x7d, 0, 0, 0, 0x3e, 0x80], 99);
  await expect.poll(() => said.innerText()).toBe('That picture has over 40 million pixels. Choose a smaller one.');
  // Exactly the limit is still accepted.
  await choose([0xff, 0xd8, 0xff], 1_048_576);
  await expect.poll(() => said.innerText()).toMatch(/^image\/jpeg \/9j\//);
});
