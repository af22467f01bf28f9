import type { Bridge } from '@orvane/requests';
import { useAnswer } from '../../reading/use-answer.ts';

export type StaffMember = Awaited<ReturnType<Bridge['staff']>>[number];

const NOBODY: readonly StaffMember[] = [];

/** Loads the lab's staff from this computer. The list is empty while it loads and after an error. */
export const useStaff = (api: Pick<Bridge, 'staff'>): readonly StaffMember[] =>
  useAnswer('staff', () => api.staff()).answer ?? NOBODY;

const UUID = /^[0-9a-f]{8}-(?:[0-9a-f]{4}-){3}[0-9a-f]{12}$/i;

/** Returns the name of a person given by id or by name. Returns null for an unknown id, since ids are never shown. */
export function personName(person: string | null, staff: readonly StaffMember[]): string | null {
  if (!person) return null;
  const known = staff.find(({ id }) => id.toLowerCase() === person.toLowerCase());
  return known?.name ?? (UUID.test(person) ? null : person);
}
