// The made-up lab's staff and roles. Changes are stored, so that they show when the scene reloads its data.
import type { StaffRoleSummary, StaffSummary } from '@orvane/contracts';
import type { Permission } from '@orvane/domain';
import type { Answers } from './made-up-bridge.ts';
import { idOf } from './made-up-lab.ts';
import { refuse } from './refuse.ts';

/**
 * Both limits start at zero, so a role that needs more must say so in `change`.
 */
const role = (
  number: number,
  name: string,
  permissions: Permission[],
  change: Partial<StaffRoleSummary> = {},
): StaffRoleSummary => ({
  id: idOf(number),
  name,
  permissions,
  discountLimitBp: 0,
  refundLimitPaise: 0,
  ...change,
});

/**
 * Shared by the front desk and the lab manager, so an addition here reaches both roles.
 */
const COUNTER: Permission[] = [
  'patients.read',
  'patients.write',
  'patient-invoices.manage',
  'patient-payments.manage',
  'cash-drawers.count',
];
const SETUP: Permission[] = [
  'staff.manage',
  'staff-roles.manage',
  'lab-settings.manage',
  'audit-log.view',
  'lab-computers.manage',
];

/**
 * `PEOPLE` refers to these roles by id, 101 to 104. Renumbering one here means changing it there
 * too.
 */
export const ROLES = [
  role(101, 'Bench', ['work-invoice-list.view', 'lab-test-results.enter', 'lab-test-samples.manage']),
  role(102, 'Front desk', COUNTER, { discountLimitBp: 1000, refundLimitPaise: 50_000 }),
  role(103, 'Lab manager', [...COUNTER, ...SETUP], { discountLimitBp: 10_000, refundLimitPaise: null }),
  role(104, 'Sample collection at the branches, camps and homes of Kuttanad and Alappuzha', ['lab-test-samples.manage']),
];

/**
 * Takes the username from the first word of the name, so "Anjali Varkala" becomes "anjali". Pass
 * `username: null` for someone without a login.
 */
export const staffMember = (number: number, name: string, change: Partial<StaffSummary> = {}): StaffSummary => ({
  id: idOf(number),
  name,
  title: null,
  username: name.split(' ')[0]?.toLowerCase() ?? null,
  staffRoleIds: [],
  deactivatedAt: null,
  worksAtOtherLabs: false,
  ...change,
});

/**
 * Role id 199 isn't in `ROLES`, so one person holds a role that the list of roles can't name.
 */
export const PEOPLE = [
  staffMember(201, 'Anjali Varkala', { title: 'Lab manager', staffRoleIds: [idOf(103)] }),
  staffMember(202, 'Faiz Kunnath', { title: 'Senior technician', staffRoleIds: [idOf(101), idOf(199)], worksAtOtherLabs: true }),
  staffMember(203, 'Jomon Elavan', { username: null, staffRoleIds: [idOf(104)] }),
  staffMember(204, 'Meera Chirakkal', { title: 'Front desk', staffRoleIds: [idOf(102)] }),
  staffMember(205, 'Thekkekuttukaranveettil Muhammed Abdurahiman Kunjalikutty', {
    title: 'Consultant in laboratory medicine and transfusion services',
    username: 'muhammed.abdurahiman.kunjalikutty',
    staffRoleIds: [idOf(101), idOf(102), idOf(104)],
  }),
  staffMember(206, 'Unni', { username: null, deactivatedAt: '2026-11-07T19:00:00.000Z' }),
];

/**
 * `held` and `known` are copies that the functions below share and replace, so `PEOPLE` and
 * `ROLES` stay unchanged for the next call.
 */
export function staffAnswers(people: readonly StaffSummary[] = PEOPLE, roles: readonly StaffRoleSummary[] = ROLES): Answers {
  let held = [...people];
  let known = [...roles];
  function change(id: string, patch: Partial<StaffSummary>): StaffSummary {
    // `refuse` throws for an unknown id, so nothing is stored and `person` is always defined
    // below.
    const person = held.find(one => one.id === id) ?? refuse('NOT_FOUND');
    const changed = { ...person, ...patch };
    held = held.map(one => (one.id === id ? changed : one));
    return changed;
  }
  return {
    listStaff: () => held,
    listStaffRoles: () => known,
    saveStaff: person => {
      // An id means an edit, and the sent fields are laid over the stored person, who keeps their
      // place in the list.
      if ('id' in person) return change(person.id, person);
      // The null comes after the spread, because `staffMember` would otherwise derive a username.
      // A new person has no login until `createLogin` sets one. With the six default people, the
      // new id is `idOf(306)`.
      const made = staffMember(300 + held.length, person.name, { ...person, username: null });
      held = [...held, made].sort((a, b) => a.name.localeCompare(b.name));
      return made;
    },
    createLogin: (id, username) => change(id, { username }),
    resetPassword: () => ({ temporaryPassword: 'mango-tiger-7294-lamp' }),
    // `void` drops the person that `change` returns, so the response is empty although the change
    // is stored.
    deactivateStaff: id => void change(id, { deactivatedAt: '2026-11-08T04:30:00.000Z' }),
    reactivateStaff: id => void change(id, { deactivatedAt: null }),
    removeStaffFromLab: id => {
      held = held.filter(one => one.id !== id);
    },
    addStaffToLab: username => {
      // One username is known here, and `staffMember` derives the same one from the name below.
      if (username !== 'lekha') return refuse('STAFF_NOT_FOUND');
      const added = staffMember(299, 'Lekha Poovathur', { worksAtOtherLabs: true });
      held = [...held, added];
      return added;
    },
    saveStaffRole: ({ name = '', permissions = [], ...rest }) => {
      const id = 'id' in rest ? rest.id : idOf(150 + known.length);
      // An existing role is spread first and so keeps its limits, which this request doesn't set.
      // A new role gets zero limits from `role`, and its temporary id 0 is overwritten at once.
      const saved = { ...(known.find(one => one.id === id) ?? role(0, name, [])), id, name, permissions };
      known = [...known.filter(one => one.id !== id), saved];
      return saved;
    },
    setStaffRoleLimits: (id, discountLimitBp, refundLimitPaise) => {
      known = known.map(one => (one.id === id ? { ...one, discountLimitBp, refundLimitPaise } : one));
      return { staffRoleId: id, discountLimitBp, refundLimitPaise };
    },
    deleteStaffRole: id => {
      // Throws before the role is removed. Deactivated people count too, since they stay in
      // `held`. With the default data each role has a holder, so a deletion succeeds only after
      // the staff change.
      if (held.some(({ staffRoleIds }) => staffRoleIds.includes(id))) refuse('STAFF_ROLE_IN_USE');
      known = known.filter(one => one.id !== id);
    },
  };
}
