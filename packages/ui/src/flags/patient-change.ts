import type { ConflictItem, PatientChangeItem } from '@orvane/application';

/**
 * Whether the refused change concerns a patient's details. These are resolved on the Flags page, all others in the sync status.
 */
export const isPatientChange = (item: ConflictItem): item is PatientChangeItem =>
  !('invoicing' in item || 'lab' in item || 'flag' in item || 'finance' in item);
