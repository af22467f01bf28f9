/*
 * Checks the filtering, sorting and describing of staff without a browser, and the reading of
 * typed usernames. Each table row pairs an input with the exact result, so a changed text or order
 * fails here.
 */
import { describe, expect, test } from 'vitest';
import { PEOPLE, ROLES, staffMember } from '../../../page/made-up-staff.ts';
import { listedStaff, otherLabNote, rowDetail, type StaffView } from './staff-list.ts';
import { readUsername } from './username.tsx';

describe('the staff list', () => {
  const [FAIZ, JOMON, MEERA] = ['Faiz Kunnath', 'Jomon Elavan', 'Meera Chirakkal'];
  // The words are looked for in the name and title as one text, so “kunnath senior” runs from
  // Faiz's name into his title. The same words in reverse order find nobody.
  test.each<[Partial<StaffView>, string[]]>([
    [{ words: ' KUNNATH senior ' }, [FAIZ]],
    [{ words: 'senior kunnath' }, []],
    [{ words: 'elavan  ' }, [JOMON]],
    [{ show: 'deactivated' }, ['Unni']],
    [{ show: null, words: 'n' }, ['Anjali Varkala', FAIZ, JOMON, MEERA, 'Unni']],
  ])('the view %j lists %j', (change, names) => {
    const people = PEOPLE.filter(({ name }) => !name.startsWith('Thekke'));
    const listed = listedStaff(people, { show: 'active', words: '', order: 'name', ...change });
    expect(listed.map(({ name }) => name)).toEqual(names);
  });

  test('sorted by title, people without a title come first, and people with the same title are sorted by name', () => {
    // Zara comes before Asha here, so the result is right only if equal titles are really compared
    // by name.
    const people = [
      staffMember(1, 'Zara', { title: 'Technician' }),
      staffMember(2, 'Asha', { title: 'Technician' }),
      staffMember(3, 'Unni'),
    ];
    const listed = listedStaff(people, { show: null, words: '', order: 'title' });
    expect(listed.map(({ name }) => name)).toEqual(['Unni', 'Asha', 'Zara']);
  });
});

// The title wins over the username. The id `gone` belongs to no known role, so it is shown as a
// removed one.
test.each([
  [{ title: 'Technician', staffRoleIds: [] }, 'Technician · None'],
  [{ username: 'asha', staffRoleIds: [ROLES[0]?.id ?? '', 'gone'] }, 'asha · Bench, A removed role'],
  [{ username: null }, 'No login · None'],
])('the row of %j shows the details "%s"', (change, line) => {
  expect(rowDetail(staffMember(1, 'Asha', change), ROLES)).toBe(line);
});

test.each([
  [{ worksAtOtherLabs: false }, false, null],
  [{ worksAtOtherLabs: true }, true, null],
  [{ worksAtOtherLabs: true }, false, 'Also works at another lab: a company admin deactivates them or resets their password.'],
  [
    { worksAtOtherLabs: true, deactivatedAt: '2026-11-08T04:30:00.000Z' },
    false,
    'Also works at another lab: a company admin reactivates them.',
  ],
])('for the person %j, a user who is a company admin (%s) sees the note %j', (change, companyAdmin, note) => {
  expect(otherLabNote(staffMember(1, 'Asha', change), companyAdmin)).toBe(note);
});

// Outer spaces and capitals are corrected, but an inner space or a leading dot makes the username
// invalid.
test.each([
  [' Asha.Rao ', 'asha.rao'],
  ['asha rao', null],
  ['.asha', null],
  ['', null],
])('the username %j is read as %j', (typed, read) => {
  expect(readUsername(typed)).toBe(read);
});
