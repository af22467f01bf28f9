import { expect, test } from 'vitest';
import { openScene, type SceneWindow } from '../../test/scene.ts';
import { typeOn } from '../../test/type-on.ts';

const KNOWN = 'Dr Nila Karthikappally';

/** With the pointer resting on the one suggestion. */
async function typeDoctor(): Promise<{ scene: SceneWindow; doctor: () => Promise<string> }> {
  const scene = await openScene('invoicing/counter/ForAsha');
  const box = scene.getByRole('combobox', { name: 'Doctor' });
  await box.focus();
  await scene.keyboard.type('dr nila');
  await scene.getByRole('option', { name: KNOWN }).hover();
  return { scene, doctor: () => box.inputValue() };
}

test.each([
  ['Tab', 'dr nila'],
  ['Enter', 'dr nila'],
  ['ArrowDown Tab', 'dr nila'],
  ['ArrowDown Escape Enter', 'dr nila'],
  ['ArrowDown ArrowUp Enter', 'dr nila'],
  ['ArrowDown Enter', KNOWN],
])('a name that is typed and left by %s is %s', async (keys, left) => {
  const { scene, doctor } = await typeDoctor();
  await typeOn(scene, keys);
  expect([await doctor(), await scene.getByRole('listbox', { name: 'Suggestions' }).count()]).toEqual([left, 0]);
});

test('a click takes a suggestion, and the typing goes on in the box', async () => {
  const { scene, doctor } = await typeDoctor();
  await scene.getByRole('option', { name: KNOWN }).click();
  await scene.keyboard.type(', MD');
  expect(await doctor()).toBe(`${KNOWN}, MD`);
});
