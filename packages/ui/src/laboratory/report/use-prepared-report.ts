import type { WorkInvoiceLine } from '@orvane/application';
import type { Bridge, PreparedReport } from '@orvane/requests';
import { useEffect, useEffectEvent, useRef, useState } from 'react';

/** What decides which tests can go out, with which warning and to whom. */
const outgoing = ({ stage, balanceDuePaise, revisedSincePatientInvoiceHandover, patient, tests }: WorkInvoiceLine): string =>
  JSON.stringify([
    stage,
    balanceDuePaise,
    revisedSincePatientInvoiceHandover,
    patient.name,
    patient.phone,
    tests.map(({ stage, split }) => [stage, split]),
  ]);

type Reading = {
  api: Pick<Bridge, 'prepareReport'>;
  patientInvoiceId: string;
  /** The invoice as its list knows it by now; none for one that no list follows. */
  line: WorkInvoiceLine | undefined;
  /** Nothing is asked or sent that a new reading would change under the person's hands. */
  isFree: boolean;
  wordsOf: (error: unknown) => string;
};

/** What an invoice can put on a report, read again once the invoice has changed, and which of its tests the person chose. */
export function usePreparedReport({ api, patientInvoiceId, line, isFree, wordsOf }: Reading) {
  const [report, setReport] = useState<PreparedReport | null>(null);
  const [chosen, setChosen] = useState<readonly string[]>([]);
  const [problem, setProblem] = useState<string | null>(null);
  const [outdated, setOutdated] = useState(0);

  const version = `${outdated} ${line ? outgoing(line) : ''}`;
  const readVersion = useRef<string | null>(null);
  const take = useEffectEvent((fresh: PreparedReport) => {
    const offered = new Set(report?.tests.map(({ labTestId }) => labTestId));
    const ids = fresh.tests.map(({ labTestId }) => labTestId);
    // What was left out stays out; what was released since comes along.
    setChosen([...chosen.filter(id => ids.includes(id)), ...ids.filter(id => !offered.has(id))]);
    setReport(fresh);
    setProblem(null);
  });
  const refuse = useEffectEvent((error: unknown) => setProblem(wordsOf(error)));

  useEffect(() => {
    if (!isFree || readVersion.current === version) return;
    // An answer that finds a question standing is dropped, and asked for again after it.
    let isWanted = true;
    const end = (done: () => void) => {
      if (!isWanted) return;
      readVersion.current = version;
      done();
    };
    api.prepareReport(patientInvoiceId).then(
      fresh => end(() => take(fresh)),
      error => end(() => refuse(error)),
    );
    return () => {
      isWanted = false;
    };
  }, [api, patientInvoiceId, version, isFree]);

  return {
    report,
    /** In the order in which they were chosen. */
    chosen,
    setChosen,
    problem,
    /** The back end refused what the panel still offered. */
    readAgain: () => setOutdated(times => times + 1),
  };
}
