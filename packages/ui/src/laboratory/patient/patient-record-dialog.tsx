import type { Bridge } from '@orvane/requests';
import { Dialog } from '@orvane/ui-kit';
import { OWN_ZONE } from '../../words/time-text.ts';
import { PatientTab } from './patient-tab.tsx';

type PatientRecordDialogProps = {
  patient: { id: string; name: string };
  api: Bridge;
  canEdit: boolean;
  onClose: () => void;
};

/** Shows a patient whom the search found. Used if the user isn't allowed to open the patients screen. */
export function PatientRecordDialog({ patient, api, canEdit, onClose }: PatientRecordDialogProps) {
  return (
    <Dialog open title={patient.name} width="lg" onClose={onClose}>
      <PatientTab api={api} of={{ patientId: patient.id }} timeZone={OWN_ZONE} edit={canEdit ? api : undefined} />
    </Dialog>
  );
}
