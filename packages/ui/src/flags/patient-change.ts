import type { ConflictItem, PatientChangeItem } from '@orvane/application';

/** Users deal with refused changes to patients on the Flags page, and with other refused changes in the sync status. */
export const isPatientChange = (item: ConflictItem): item is PatientChangeItem =>
  !('invoicing' in item || 'lab' in item || 'flag' in item || 'finance' in item);
