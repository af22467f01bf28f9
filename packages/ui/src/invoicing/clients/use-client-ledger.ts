import type { ClientDayBook, ClientStatement } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { useCallback, useLayoutEffect, useRef, useState } from 'react';
import type { DayRange } from '../../finance/report-days.ts';
import { useNewestRequest } from '../../reading/use-newest-request.ts';
import { problemText } from '../../records/office-problems.ts';
import { CLIENT_PROBLEMS } from './client-text.ts';

/** A response together with the key of its request. */
type Answer<Data> = { of: string; data: Data };

type LedgerReads = {
  api: Pick<Bridge, 'clientDayBook' | 'clientStatements'>;
  clientId: string;
  /** The days to load, or null if the typed range is invalid. */
  range: DayRange | null;
  /** Changing this number reloads everything. */
  version: number;
};

/**
 * Loads a client's statements, and the ledger for the chosen date range. Each is null until the response to its latest request
 * has arrived.
 */
export function useClientLedger({ api, clientId, range, version }: LedgerReads) {
  const [dayBook, setDayBook] = useState<Answer<ClientDayBook> | null>(null);
  const [statements, setStatements] = useState<Answer<ClientStatement[]> | null>(null);
  const [problem, setProblem] = useState<string | null>(null);
  const { from, to } = range ?? {};
  const ofStatements = `${clientId} ${version}`;
  const ofDayBook = `${ofStatements} ${from} ${to}`;

  const beginStatements = useNewestRequest();
  const statementsFailed = useRef(false);
  const readStatements = useCallback(async () => {
    const isNewest = beginStatements();
    statementsFailed.current = false;
    try {
      const data = await api.clientStatements(clientId);
      if (isNewest()) setStatements({ of: ofStatements, data });
    } catch (error) {
      if (!isNewest()) return;
      statementsFailed.current = true;
      setProblem(problemText(error, CLIENT_PROBLEMS));
    }
  }, [api, clientId, ofStatements, beginStatements]);
  // Layout effects send both requests early. With normal effects, the requests would wait until the list beside the ledger is
  // drawn.
  useLayoutEffect(() => {
    readStatements();
  }, [readStatements]);

  const beginDayBook = useNewestRequest();
  useLayoutEffect(() => {
    const isNewest = beginDayBook();
    if (from === undefined || to === undefined) return;
    setProblem(null);
    // A new date range clears the error message. If that message said that the statements couldn't be loaded, they are requested
    // again.
    if (statementsFailed.current) readStatements();
    api.clientDayBook(clientId, from, to).then(
      data => isNewest() && setDayBook({ of: ofDayBook, data }),
      error => isNewest() && setProblem(problemText(error, CLIENT_PROBLEMS)),
    );
  }, [api, clientId, from, to, ofDayBook, readStatements, beginDayBook]);

  return {
    dayBook: dayBook?.of === ofDayBook ? dayBook.data : null,
    statements: statements?.of === ofStatements ? statements.data : null,
    problem,
  };
}
