import type { WorkInvoiceLine } from '@orvane/application';
import type { Bridge, PreparedReport } from '@orvane/requests';
import { useEffect, useEffectEvent, useRef, useState } from 'react';

/**
 * Joins everything that decides which tests can be given to the patient, with which warning and to whom. The report is loaded
 * again when this text changes.
 */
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
  /** The invoice as its list shows it now. Undefined if no list contains it. */
  line: WorkInvoiceLine | undefined;
  /**
   * True while no question is open and no request is running. The report is only read again at such a time, because new data
   * could change what the user is deciding on.
   */
  isFree: boolean;
  wordsOf: (error: unknown) => string;
};

/**
 * Reads which tests can be on an invoice's report, again after each change of the invoice. Also keeps which of them the user has
 * chosen.
 */
export function useReportTestChoice({ api, patientInvoiceId, line, isFree, wordsOf }: Reading) {
  const [report, setReport] = useState<PreparedReport | null>(null);
  const [chosen, setChosen] = useState<readonly string[]>([]);
  const [problem, setProblem] = useState<string | null>(null);
  const [outdated, setOutdated] = useState(0);

  const version = `${outdated} ${line ? outgoing(line) : ''}`;
  const readVersion = useRef<string | null>(null);
  const take = useEffectEvent((fresh: PreparedReport) => {
    const offered = new Set(report?.tests.map(({ labTestId }) => labTestId));
    const ids = fresh.tests.map(({ labTestId }) => labTestId);
    // Tests that the user left out stay out. Newly released tests are added.
    setChosen([...chosen.filter(id => ids.includes(id)), ...ids.filter(id => !offered.has(id))]);
    setReport(fresh);
    setProblem(null);
  });
  const refuse = useEffectEvent((error: unknown) => setProblem(wordsOf(error)));

  useEffect(() => {
    if (!isFree || readVersion.current === version) return;
    // While the user is asked a question, `isFree` is false. A response that arrives then is ignored, and the report is loaded
    // again after the question.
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
    /** The ids of the tests on the report, in the order in which they were chosen. */
    chosen,
    setChosen,
    problem,
    /**
     * Loads the report again. Call this if the back end refuses something that the panel offered, because the panel is then
     * outdated.
     */
    readAgain: () => setOutdated(times => times + 1),
  };
}
