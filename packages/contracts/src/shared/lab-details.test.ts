import { expect, test } from 'vitest';
import { IMAGE_MAX_BASE64, imageSchema, type LabDetails, labDetailsSchema } from './index.ts';

const details: LabDetails = { labName: 'City Lab', addressLines: ['MG Road'], phone: '', email: '', registrationNumber: '' };

test.each([
  ['as it should be', details, true],
  ['six address lines', { ...details, addressLines: Array(6).fill('') }, true],
  ['seven address lines', { ...details, addressLines: Array(7).fill('') }, false],
  ['a blank lab name', { ...details, labName: '  ' }, false],
  ['a key too many', { ...details, fax: '' }, false],
])('lab details, %s: %o reads %s', (_, value, reads) => {
  expect(labDetailsSchema.safeParse(value).success).toBe(reads);
});

test.each([
  ['image/png', 'A'.repeat(IMAGE_MAX_BASE64), true],
  ['image/png', 'A'.repeat(IMAGE_MAX_BASE64 + 1), false],
  ['image/jpeg', 'AA==', true],
  ['image/jpeg', 'A===', false],
  ['image/svg+xml', 'AAAA', false],
])('a picture of type %s', (type, base64, reads) => {
  expect(imageSchema.safeParse({ type, base64 }).success).toBe(reads);
});
