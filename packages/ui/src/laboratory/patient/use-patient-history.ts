import type { PatientHistory } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useLatest } from '@orvane/ui-kit';
import { useCallback, useLayoutEffect, useState } from 'react';
import { useNewest } from '../../reading/use-newest.ts';
import { problemOf } from '../../words/desk-problems.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { ENTRY_PROBLEMS } from '../entry-problems.ts';

/** A patient with all their visits, or an open invoice with the earlier ones of its patient. */
export type HistoryOf = { patientId: string } | { patientInvoiceId: string };

const PROBLEMS: RefusalWords = {
  ...ENTRY_PROBLEMS,
  PATIENT_INVOICE_NOT_FOUND: 'This invoice is no longer on this computer.',
  PATIENT_NOT_FOUND: 'This patient is not on this computer.',
};

type HistoryBridge = Pick<Bridge, 'patientHistory' | 'patientRecord'>;

/** As many visits as are given at once. */
export const VISITS_PAGE = 10;

/** Reads a patient's visits, page by page. The first of those held from before stand there until the answer. */
export function usePatientHistory(
  api: HistoryBridge,
  of: HistoryOf,
  onHistory?: (history: PatientHistory) => void,
  held: PatientHistory | null = null,
) {
  const isPatient = 'patientId' in of;
  const about = isPatient ? of.patientId : of.patientInvoiceId;
  const [read, setRead] = useState(() => ({
    about,
    history: held && { ...held, earlier: held.earlier.slice(0, VISITS_PAGE) },
  }));
  const history = read.about === about ? read.history : null;
  const [problem, setProblem] = useState<string | null>(null);
  const [readingOlder, setReadingOlder] = useState(false);
  const latestOnHistory = useLatest(onHistory);
  const begin = useNewest();

  const readFrom = useCallback(
    async (before: PatientHistory | null) => {
      const isNewest = begin();
      const offset = before?.earlier.length ?? 0;
      setReadingOlder(before !== null);
      try {
        const page = await (isPatient ? api.patientRecord(about, offset) : api.patientHistory(about, offset));
        if (!isNewest()) return;
        const whole = before ? joined(before, page) : page;
        setRead({ about, history: whole });
        setProblem(null);
        latestOnHistory.current?.(whole);
      } catch (error) {
        if (isNewest()) setProblem(problemOf(error, PROBLEMS));
      }
      if (isNewest()) setReadingOlder(false);
    },
    [api, isPatient, about, latestOnHistory, begin],
  );

  // Asked before the screen around it is drawn.
  useLayoutEffect(() => {
    readFrom(null);
  }, [readFrom]);

  return {
    history,
    problem,
    readingOlder,
    readAgain: () => readFrom(null),
    showOlder: () => history && !readingOlder && readFrom(history),
  };
}

/** An invoice made meanwhile has moved the pages on, so that some visits come again. */
function joined({ earlier }: PatientHistory, page: PatientHistory): PatientHistory {
  const listed = new Set(earlier.map(({ patientInvoiceId }) => patientInvoiceId));
  return { ...page, earlier: [...earlier, ...page.earlier.filter(({ patientInvoiceId }) => !listed.has(patientInvoiceId))] };
}
