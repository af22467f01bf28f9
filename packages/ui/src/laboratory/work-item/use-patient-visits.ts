import type { PatientHistory } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useAnswer } from '../../reading/use-answer.ts';

const NONE: PatientHistory = { patient: null, earlier: [], total: 0, olderOnServer: false };

/** The patient's earlier visits, read once for each invoice; null until then. Those that can't be read count as none. */
export const usePatientVisits = (api: Pick<Bridge, 'patientHistory'>, patientInvoiceId: string, isWanted: boolean) =>
  useAnswer(isWanted ? patientInvoiceId : null, () => api.patientHistory(patientInvoiceId).catch(() => NONE)).answer;
