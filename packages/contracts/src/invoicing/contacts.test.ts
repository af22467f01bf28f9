import { describe, expect, it } from 'vitest';
import { z } from 'zod';
import { businessContactRequestShape } from './contacts.ts';

const contact = z.strictObject(businessContactRequestShape);

describe('a saved contact', () => {
  it('distinguishes missing fields, null and text, and converts blank text to null', () => {
    expect(contact.parse({ phone: null, address: '  12 MG Road\r\nKochi ', email: '   ', note: '\n' })).toStrictEqual({
      phone: null,
      address: '12 MG Road\r\nKochi',
      email: null,
      note: null,
    });
  });

  it.each([
    ['a tab in a phone', { phone: '0484\t123' }],
    ['a phone of 51 units', { phone: '1'.repeat(51) }],
    ['an e-mail without a domain', { email: 'billing@' }],
    ['an escape character in an address', { address: 'MG Road\u001b[0m' }],
    ['a C1 control character in a note', { note: 'a\u0085b' }],
  ])('refuses %s', (_, fields) => {
    expect(contact.safeParse(fields).success).toBe(false);
  });
});
