import { expect, test } from 'vitest';
import { openWithOwnClock } from '../../test/scene.ts';

test.each(['Results', 'Invoices', 'Money'])(
  '%s: during a search, the footer says from which day on no finished invoice is missing',
  async list => {
    const scene = await openWithOwnClock(`reading/typed-whole/${list}`);
    const since = scene.getByText('This computer has all invoices since 8 May.');
    if (list === 'Money') await scene.getByRole('button', { name: 'All', exact: true }).click();
    await scene.getByText('3 invoices', { exact: true }).waitFor();
    expect(await since.count()).toBe(0);
    await scene.getByRole('searchbox').fill('anu');
    await since.waitFor();
  },
);
