import type { ConflictItem, PatientChangeItem } from '@orvane/application';

/** Users resolve refused changes to patients on the Flags page. Other refused changes are only listed in the sync status. */
export const isPatientChange = (item: ConflictItem): item is PatientChangeItem =>
  !('invoicing' in item || 'lab' in item || 'flag' in item || 'finance' in item);
