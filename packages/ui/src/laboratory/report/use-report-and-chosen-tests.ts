import type { WorkInvoiceLine } from '@orvane/application';
import type { Bridge, PreparedReport } from '@orvane/requests';
import { useEffect, useEffectEvent, useRef, useState } from 'react';

/**
 * Returns a text with the invoice's data that matters for its report, such as the balance due. When this text changes, the report
 * is loaded again.
 */
const outgoing = ({ stage, balanceDuePaise, revisedSincePatientInvoiceHandover, patient, tests }: WorkInvoiceLine): string =>
  JSON.stringify([
    stage,
    balanceDuePaise,
    revisedSincePatientInvoiceHandover,
    patient.name,
    tests.map(({ stage, split }) => [stage, split]),
  ]);

type Reading = {
  api: Pick<Bridge, 'prepareReport'>;
  patientInvoiceId: string;
  /**
   * The current data of the invoice shown on the screen. Undefined if the report belongs to an earlier invoice of the patient.
   */
  line: WorkInvoiceLine | undefined;
  /**
   * True if no question is shown and no request is running. Only then may the report be reloaded, so that it doesn't change while
   * the user decides.
   */
  isFree: boolean;
  wordsOf: (error: unknown) => string;
};

/**
 * Loads the tests that an invoice's report can contain, and reloads them when the invoice changes. Also stores which of these
 * tests the user has chosen.
 */
export function useReportAndChosenTests({ api, patientInvoiceId, line, isFree, wordsOf }: Reading) {
  const [report, setReport] = useState<PreparedReport | null>(null);
  const [chosen, setChosen] = useState<readonly string[]>([]);
  const [problem, setProblem] = useState<string | null>(null);
  const [outdated, setOutdated] = useState(0);

  const reloadIfDiscountWaits = useEffectEvent(() => {
    if (report && report.waitingDiscountPaise > 0) setOutdated(times => times + 1);
  });
  // Approving a discount changes no field of the invoice's line. So while a discount waits, the report is loaded again for each
  // new `line` object.
  // biome-ignore lint/correctness/useExhaustiveDependencies: See above.
  useEffect(() => reloadIfDiscountWaits(), [line]);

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
    // If the user starts to give out the report before the response arrives, `isWanted` becomes false. The response is then
    // ignored, because the report must not change now. It is loaded again afterwards.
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
