/*
 * Shows ResultsOverTime for one invoice line next to different histories of the same patient. The
 * lines come from one builder that varies units, flags and tests by the visit number, so the table
 * has gaps and mixed units to deal with. The scene answers a request for a test with the blood
 * count if its id contains "CBC", otherwise with glucose.
 */
import type { PatientHistory, WorkInvoiceLine } from '@orvane/application';
import { ResultsOverTime } from '../../../src/laboratory/work-item/results-over-time.tsx';
import { BLOOD_COUNT, GLUCOSE, labTestView } from '../../made-up-bench.ts';
import { at, invoiceLine, lineTest } from '../../made-up-invoices.ts';
import { value } from '../../made-up-steps.ts';
import type { Scene } from '../../scene.ts';

/**
 * The number decides the glucose test: multiples of 3 leave it out, other odd numbers report 5.4
 * mmol/L and other even ones 98 mg/dL. Visit 7 has mmol/L, 14 has mg/dL and 12 has no glucose.
 */
function visit(number: number, haemoglobin: string, day: string): WorkInvoiceLine {
  const results = [
    value('HB', haemoglobin, Number(haemoglobin) < 12 ? 'low' : 'normal', 'g/dL'),
    value('RBC', '4.1', 'normal', '10⁶/µL'),
    value('PCV', '38', 'normal', '%'),
    value('RDW', '14', 'no-check', '%'),
  ];
  const glucose = lineTest('FBS', 'released', {
    results: [value('GLUF', number % 2 ? '5.4' : '98', 'normal', number % 2 ? 'mmol/L' : 'mg/dL')],
  });
  const tests = [lineTest('CBC', 'released', { results }), ...(number % 3 ? [glucose] : [])];
  return invoiceLine(number, { tests, placedAt: at('10:00', day) });
}

const LINE = visit(7, '10.9', '2026-11-08');
/**
 * Newest first, numbered 11 to 17. Haemoglobin starts at 11.2 and rises by 0.5 per older visit, so
 * the first two, 11.2 and 11.7, are below 12 and flagged low.
 */
const EARLIER = ['2026-08-02', '2026-05-11', '2026-02-20', '2025-11-12', '2025-08-01', '2025-04-30', '2025-01-15'].map(
  (day, index) => visit(index + 11, String(11.2 + index / 2), day),
);

const shown = (line: WorkInvoiceLine, history: Pick<PatientHistory, 'earlier' | 'total' | 'olderOnServer'> | null): Scene => ({
  answers: { test: id => labTestView(7, id.includes('CBC') ? BLOOD_COUNT : GLUCOSE) },
  shows: ({ api }) => <ResultsOverTime api={api} line={line} history={history} timeZone="Asia/Kolkata" />,
});

export const SevenEarlier = shown(LINE, { earlier: EARLIER, total: 7, olderOnServer: false });
export const OlderOnServer = shown(LINE, { earlier: EARLIER.slice(0, 2), total: 2, olderOnServer: true });
export const FirstVisit = shown(LINE, { earlier: [], total: 0, olderOnServer: false });
export const NoValues = shown(invoiceLine(1), { earlier: [], total: 0, olderOnServer: false });
