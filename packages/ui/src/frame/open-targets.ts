// Finds the page that opens a record. A user can only open records whose page is in their menu.
import type { Menu } from '../menu/menu.ts';
import type { ScreenId } from '../menu/screen-table.ts';
import type { OpenTarget } from '../menu/shell-link.ts';
import type { Destination } from './navigation.ts';

const PLACES: Readonly<Record<OpenTarget['kind'], { entry: string; screen: ScreenId }>> = {
  'patient-invoice': { entry: 'invoices', screen: 'invoices' },
  test: { entry: 'worklist', screen: 'worklist' },
  /**
   * The menu entries `reports` and `turnaround` open the same page, but with different reports. Only `reports` includes the
   * collection statement.
   */
  collection: { entry: 'reports', screen: 'reports' },
  'voucher-entries': { entry: 'day-book', screen: 'day-book' },
  vendors: { entry: 'vendors', screen: 'vendors' },
  'catalog-test': { entry: 'catalog', screen: 'tests' },
  'cash-count': { entry: 'cash', screen: 'cash-count' },
  patient: { entry: 'patients', screen: 'patients' },
  'new-patient': { entry: 'patients', screen: 'patients' },
};

export function placeOfTarget({ groups }: Menu, kind: OpenTarget['kind']): Destination | null {
  const { entry, screen } = PLACES[kind];
  const group = groups.find(({ entries }) => entries.some(({ id, screens }) => id === entry && screens.includes(screen)));
  return group ? { group: group.id, entry, screen } : null;
}

/**
 * Returns the id of the target's row in the page's list, or null if the target isn't a single record. The row of a test is its
 * invoice.
 */
export function rowOfTarget(target: OpenTarget): string | null {
  if (target.kind === 'test') return target.patientInvoiceId;
  return 'id' in target ? target.id : null;
}

/** Whether the target is a page that opens without a selected record or day. */
export const opensPageOnly = ({ kind }: OpenTarget): boolean => kind === 'vendors' || kind === 'cash-count';
