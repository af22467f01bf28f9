import { expect, test } from 'vitest';
import { IMAGE_MAX_BASE64, imageSchema, type LabDetails, labDetailsSchema } from './index.ts';

const details: LabDetails = { labName: 'City Lab', addressLines: ['MG Road'], phone: '', email: '', registrationNumber: '' };

test.each([
  ['as it should be', details, true],
  ['six address lines', { ...details, addressLines: Array(6).fill('') }, true],
  ['seven address lines', { ...details, addressLines: Array(7).fill('') }, false],
  ['a blank lab name', { ...details, labName: '  ' }, false],
  ['a key too many', { ...details, fax: '' }, false],
])('lab details with %s: %o is accepted: %s', (_, value, reads) => {
  expect(labDetailsSchema.safeParse(value).success).toBe(reads);
});

test.each([
  ['image/png', 'iVBORw0KGgoA'.padEnd(IMAGE_MAX_BASE64, 'A'), true],
  ['image/png', 'iVBORw0KGgoA'.padEnd(IMAGE_MAX_BASE64 + 1, 'A'), false],
  ['image/jpeg', '/9j/AA==', true],
  ['image/jpeg', '/9j/A===', false],
  ['image/svg+xml', '/9j/', false],
])('a picture of type %s is accepted: %s', (type, base64, reads) => {
  expect(imageSchema.safeParse({ type, base64 }).success).toBe(reads);
});
