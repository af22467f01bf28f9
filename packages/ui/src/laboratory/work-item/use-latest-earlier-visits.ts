import type { PatientHistory } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useAnswer } from '../../reading/use-answer.ts';

const NONE: PatientHistory = { patient: null, earlier: [], total: 0, owing: [], olderOnServer: false };

/**
 * Loads the patient's earlier visits once for each invoice. Returns null until they are loaded, and an empty list of visits if
 * loading fails.
 */
export const useLatestEarlierVisits = (api: Pick<Bridge, 'patientHistory'>, patientInvoiceId: string, isWanted: boolean) =>
  useAnswer(isWanted ? patientInvoiceId : null, () => api.patientHistory(patientInvoiceId).catch(() => NONE)).answer;
