import type { PatientHistory } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useAnswer } from '../../reading/use-answer.ts';

const NONE: PatientHistory = { patient: null, earlier: [], total: 0, olderOnServer: false };

/** Reads the patient's earlier visits once for each invoice. Null until they are read; if reading fails, there are none. */
export const usePatientVisits = (api: Pick<Bridge, 'patientHistory'>, patientInvoiceId: string, isWanted: boolean) =>
  useAnswer(isWanted ? patientInvoiceId : null, () => api.patientHistory(patientInvoiceId).catch(() => NONE)).answer;
