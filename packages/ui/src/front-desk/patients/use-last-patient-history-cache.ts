import type { PatientHistory } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useState } from 'react';
import { VISITS_PAGE } from '../../laboratory/patient/use-patient-history.ts';
import { useNewestRequest } from '../../reading/use-newest-request.ts';

type PatientRecord = { patientId: string; history: PatientHistory };

/**
 * The visits of the patient who was shown last. They appear at once when the screen is opened again. A lock or logout reloads the
 * page, which also clears this data.
 */
const last = new WeakMap<Pick<Bridge, 'patientRecord'>, PatientRecord>();

/** Keeps the visits of the patient who was shown last, even after the user has left the screen. The caller loads them. */
export function useLastPatientHistoryCache(api: Pick<Bridge, 'patientRecord'>) {
  const [record, setRecord] = useState(() => last.get(api) ?? null);
  const begin = useNewestRequest();
  return {
    of: (patientId: string): PatientHistory | null => (record?.patientId === patientId ? record.history : null),
    hold(patientId: string, history: PatientHistory) {
      const read = { patientId, history };
      last.set(api, read);
      setRecord(read);
    },
    /** Call this after a visit has changed. It reloads only this visit and its neighbours in the list. */
    async readVisitAgain(patientId: string, patientInvoiceId: string) {
      const isNewest = begin();
      const at = record?.history.earlier.findIndex(visit => visit.patientInvoiceId === patientInvoiceId) ?? 0;
      // The visit may have moved in the list, because another computer has added or cancelled invoices of the patient. So this
      // also requests some visits before and after its old position.
      const page = await api.patientRecord(patientId, Math.max(0, at - VISITS_PAGE / 2)).catch(() => null);
      if (!page || !isNewest()) return;
      const news = new Map(page.earlier.map(visit => [visit.patientInvoiceId, visit]));
      // If the invoice was cancelled, it no longer counts as a visit. Then it is missing from the reloaded part of the list, and
      // is removed here too.
      const stays = (id: string) => id !== patientInvoiceId || news.has(id);
      setRecord(held => {
        if (held?.patientId !== patientId) return held;
        const visits = held.history.earlier.filter(visit => stays(visit.patientInvoiceId));
        return { patientId, history: { ...page, earlier: visits.map(visit => news.get(visit.patientInvoiceId) ?? visit) } };
      });
    },
  };
}
