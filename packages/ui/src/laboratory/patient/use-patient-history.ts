import type { PatientHistory } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useLatest } from '@orvane/ui-kit';
import { useCallback, useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';
import { useNewestRequest } from '../../reading/use-newest-request.ts';
import { problemOf } from '../../words/desk-problems.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { ENTRY_PROBLEMS } from '../entry-problems.ts';

/** Which visits to load: all visits of a patient, or only those before the given invoice. */
export type HistoryOf = { patientId: string } | { patientInvoiceId: string };

const PROBLEMS: RefusalWords = {
  ...ENTRY_PROBLEMS,
  PATIENT_INVOICE_NOT_FOUND: 'This invoice is no longer on this computer.',
  PATIENT_NOT_FOUND: 'This patient is not on this computer.',
};

type HistoryBridge = Pick<Bridge, 'patientHistory' | 'patientRecord'>;

/** The number of visits that one request returns. */
export const VISITS_PAGE = 10;

/**
 * Reads a patient's visits, page by page. Until the first response arrives, shows the first page of `held`, the visits that were
 * read earlier. When `round` changes, all shown visits are loaded again.
 */
export function usePatientHistory(
  api: HistoryBridge,
  of: HistoryOf,
  onHistory?: (history: PatientHistory) => void,
  held: PatientHistory | null = null,
  round = 0,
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
  const begin = useNewestRequest();

  const readPage = useCallback(
    (offset: number) => (isPatient ? api.patientRecord(about, offset) : api.patientHistory(about, offset)),
    [api, isPatient, about],
  );
  const readFrom = useCallback(
    async (before: PatientHistory | null) => {
      const isNewest = begin();
      const offset = before?.earlier.length ?? 0;
      setReadingOlder(before !== null);
      try {
        const page = await readPage(offset);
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
    [about, readPage, latestOnHistory, begin],
  );

  // A layout effect sends the request before the screen is painted, so that the response arrives sooner.
  useLayoutEffect(() => {
    readFrom(null);
  }, [readFrom]);

  const readShownAgain = useEffectEvent(async () => {
    if (readingOlder) return;
    const isNewest = begin();
    let page = await readPage(0);
    let whole = page;
    while (isNewest() && page.earlier.length > 0 && whole.earlier.length < (history?.earlier.length ?? 0)) {
      page = await readPage(whole.earlier.length);
      whole = joined(whole, page);
    }
    if (!isNewest()) return;
    setRead({ about, history: whole });
    setProblem(null);
    latestOnHistory.current?.(whole);
  });
  useEffect(() => {
    // If this fails, the visits that were loaded before stay.
    if (round > 0) readShownAgain().catch(() => {});
  }, [round]);

  return {
    history,
    problem,
    readingOlder,
    readAgain: () => readFrom(null),
    showOlder: () => history && !readingOlder && readFrom(history),
  };
}

/**
 * Appends a page of older visits. If a new invoice was made meanwhile, the page begins with visits that are already listed. These
 * visits aren't added again.
 */
function joined({ earlier }: PatientHistory, page: PatientHistory): PatientHistory {
  const listed = new Set(earlier.map(({ patientInvoiceId }) => patientInvoiceId));
  return { ...page, earlier: [...earlier, ...page.earlier.filter(({ patientInvoiceId }) => !listed.has(patientInvoiceId))] };
}
