import type { ConflictItem, PatientChangeItem } from '@orvane/application';

/**
 * Whether the change that the server refused concerns a patient's details. Users deal with these changes on the Flags page, and
 * with all others in the sync status.
 */
export const isPatientChange = (item: ConflictItem): item is PatientChangeItem =>
  !('invoicing' in item || 'lab' in item || 'flag' in item || 'finance' in item);
