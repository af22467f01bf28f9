import { expect, test } from 'vitest';
import { loginRequestSchema, newPasswordSchema } from './index.ts';

test.each([
  [' 8 inside ', true],
  ['a'.repeat(9), false],
  ['a'.repeat(1024), true],
  ['a'.repeat(1025), false],
  ['1234567890\0', false],
])('the new password %j is accepted unchanged: %s', (typed, taken) => {
  expect(newPasswordSchema.safeParse(typed).data).toBe(taken ? typed : undefined);
});

test('a login drops the authenticator code of older apps, and keeps the password unchanged', () => {
  const request = { username: 'Asha.Rao', password: ' Secret ', totp: '123456' };
  expect(loginRequestSchema.parse(request)).toEqual({ username: 'asha.rao', password: ' Secret ' });
});
