import { expect, test } from 'vitest';
import { hashSecret, verifySecret } from './index.ts';

test('a secret matches its own hashes and no other hash', async () => {
  const [first, second] = await Promise.all([hashSecret('മഴ 2468'), hashSecret('മഴ 2468')]);
  expect(first).toMatch(/^scrypt\$131072\$8\$1\$[A-Za-z0-9+/]{22}==\$[A-Za-z0-9+/]{86}==$/);
  expect(first).not.toBe(second);
  const tries = [verifySecret('മഴ 2468', first), verifySecret('മഴ 2468', second), verifySecret('മഴ 2469', first)];
  expect(await Promise.all(tries)).toEqual([true, true, false]);
});

// Calculated by another program, with the bytes 0 to 15 as salt.
const SALT = 'AAECAwQFBgcICQoLDA0ODw==';
const HASH = '4mBBUhF+O0OW9lELqmwjswAdod3wZTcfPquDtiPd2DjtjbL0pI9Xb61qXa5OOs+VSDGFgJwvdpTFZ6/noaDS8g==';
/** The hash of the same secret with half the cost parameter. */
const CHEAPER = 'UtYA/EhjLoX0A7ijaC8O23xyozk4CAiCKozjN/PlqCR6PH0qY2Kk8U6FtStfwYWfcHJEmQxCydLrwb5fuWhsPg==';

test.each([
  ['the stored form', `scrypt$131072$8$1$${SALT}$${HASH}`, true],
  ['a right hash at a lower cost', `scrypt$65536$8$1$${SALT}$${CHEAPER}`, false],
  ['a cost written otherwise', `scrypt$0131072$8$1$${SALT}$${HASH}`, false],
  ['a tag in capitals', `SCRYPT$131072$8$1$${SALT}$${HASH}`, false],
  ['a field too many', `scrypt$131072$8$1$${SALT}$${HASH}$`, false],
  ['a field too few', `scrypt$131072$8$1$${HASH}`, false],
  ['a short salt', `scrypt$131072$8$1$AAECAwQFBgcICQoLDA0O$${HASH}`, false],
  ['nothing', '', false],
])('%s', async (_, stored, verifies) => {
  expect(await verifySecret('Jetty Road ₹42', stored)).toBe(verifies);
});
