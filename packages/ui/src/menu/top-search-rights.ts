import { hasAnyPermission, PERMISSION_SETS } from '@orvane/domain';
import type { ShellLink } from './shell-link.ts';

/** Whether the search box at the top of the window, which Ctrl+K leads to, finds invoices for this user. */
export const findsInvoicesAtTop = (
  permissions: readonly string[],
  { canOpenTarget }: Pick<ShellLink, 'canOpenTarget'>,
): boolean => canOpenTarget('patient-invoice') && hasAnyPermission(permissions, PERMISSION_SETS.patientInvoices);
