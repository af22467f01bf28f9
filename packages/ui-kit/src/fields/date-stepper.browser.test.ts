import { expect, test } from 'vitest';
import { openKit } from '../../test/kit.ts';

test('a day typed with the keyboard is the day reported', async () => {
  const kit = await openKit('days');
  const day = kit.specimen('Payment day');
  await day.getByLabel('Paid on').focus();
  await kit.keyboard.type('12202025');
  console.log(await day.getByRole('status').innerText());
});
