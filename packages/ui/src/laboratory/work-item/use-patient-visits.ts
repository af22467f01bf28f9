import type { PatientHistory } from '@orvane/application';
import { useEffect, useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';

const NONE: PatientHistory = { patient: null, earlier: [], total: 0, olderOnServer: false };

/** The patient's earlier visits, read once for each invoice; null until then. Those that can't be read count as none. */
export function usePatientVisits(api: Pick<Bridge, 'patientHistory'>, patientInvoiceId: string, isWanted: boolean) {
  const [history, setHistory] = useState<PatientHistory | null>(null);
  useEffect(() => {
    if (!isWanted) return;
    let isOpen = true;
    api
      .patientHistory(patientInvoiceId)
      .catch(() => NONE)
      .then(read => {
        if (isOpen) setHistory(read);
      });
    return () => {
      isOpen = false;
    };
  }, [api, patientInvoiceId, isWanted]);
  return history;
}
