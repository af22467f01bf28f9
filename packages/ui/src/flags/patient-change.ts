import type { ConflictItem, PatientChangeItem } from '@orvane/application';

/** A change of a patient's details, which is settled among the flags; the sync status tells of every other record. */
export const isPatientChange = (item: ConflictItem): item is PatientChangeItem =>
  !('invoicing' in item || 'lab' in item || 'flag' in item || 'finance' in item);
