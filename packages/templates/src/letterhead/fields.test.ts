import { describe, expect, it } from 'vitest';
import { fillLetterheadFields, type LetterheadContext } from './fields.ts';

const lab = {
  labName: 'City Lab',
  addressLines: ['12 Hill Road', '  ', 'Kottayam'],
  phone: '0481 256',
  email: 'desk@city.example',
  registrationNumber: '',
};
const context: LetterheadContext = { lab, page: 2, pages: 3, printed: '08-Nov-2026 3:05 pm', number: 'R1-081126-1432-007' };
const fill = (text: string, details: Partial<typeof lab> | null = {}) =>
  fillLetterheadFields(text, { ...context, lab: details && { ...lab, ...details } });

describe('the text of a letterhead', () => {
  it.each([
    ['{lab.name}\n{lab.address}', 'City Lab\n12 Hill Road\nKottayam'],
    ['Page {page} of {pages}   {number} · {printed}', 'Page 2 of 3   R1-081126-1432-007 · 08-Nov-2026 3:05 pm'],
    ['Reg. No: {lab.registration}\nNABL', 'NABL'],
    ['Open daily · Reg. {lab.registration} · {lab.phone}', 'Open daily · 0481 256'],
    ['- {lab.registration} -', ''],
    ['Home\n  \n as typed ', 'Home\n  \n as typed '],
    ['{Lab} {}', '{Lab} {}'],
  ])('%j prints %j', (text, printed) => expect(fill(text)).toBe(printed));

  it.each([
    [{}, '0481 256 · desk@city.example'],
    [{ phone: '' }, 'desk@city.example'],
    [{ email: '' }, '0481 256'],
    [{ phone: '', email: '' }, ''],
    [null, ''],
  ])('leaves out contact details that the lab does not have: %o', (details, printed) =>
    expect(fill('{lab.phone} · {lab.email}', details)).toBe(printed),
  );

  it('prints a name as it is, even with special characters', () => {
    expect(fill('{lab.name}!', { labName: "$& {page} $'" })).toBe("$& {page} $'!");
  });
});
