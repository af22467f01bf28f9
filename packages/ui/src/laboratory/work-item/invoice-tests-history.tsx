/*
 * Lists an invoice's tests as rows that open and close, each with a one-line summary, and collects
 * the corrections made after release. Both jobs look up a test's records in the views by its lab
 * test id. A test that has no view yet still gets its row, summed up from its stage, but adds
 * nothing to the corrections. Which rows are open is state of the list itself.
 */
import type { LineTest, WorkInvoiceLine } from '@orvane/application';
import { useState } from 'react';
import { FlagBanner } from '../../flags/flag-banner.tsx';
import { addIds, NO_IDS, removeId } from '../id-sets.ts';
import { stageText } from '../lab-text.ts';
import { Steps } from './steps.tsx';
import { isUnusual, latestStep, nameIn } from './test-steps.ts';
import type { TestViews } from './test-views.ts';

type LineHistoryProps = { line: WorkInvoiceLine; timeZone: string; views: TestViews };

/**
 * Lists an invoice's tests with their latest step. Unusual steps, such as a rejected sample, are shown even if the test is
 * collapsed.
 */
export function InvoiceTestsHistory({ line, timeZone, views }: LineHistoryProps) {
  // Holds the ids of the opened tests. It starts empty, so each test is collapsed at first.
  const [unfolded, setUnfolded] = useState(NO_IDS);
  const since = line.placedAt;

  // A split test is described as such before its steps are considered. Otherwise the latest step
  // is used, and the stage is the fallback if there is no view or no step in it.
  function summary({ labTestId, split, stage }: LineTest): string {
    if (split) return 'Worked on two computers';
    const view = views.get(labTestId);
    const step = view && latestStep(view, since, timeZone);
    return step ? `${step.words} · ${step.time}` : stageText(stage);
  }

  return (
    <ul aria-label="History" className="grid gap-2">
      {line.items
        .flatMap(({ tests }) => tests)
        .map(test => {
          // The tests are taken from the billed items, so those of one package stand together.
          const { labTestId, shortCode } = test;
          const view = views.get(labTestId);
          const isOpen = unfolded.has(labTestId);
          return (
            <li key={labTestId} className="grid gap-1.5">
              <button
                type="button"
                aria-expanded={isOpen}
                onClick={() => setUnfolded(ids => (isOpen ? removeId(ids, labTestId) : addIds(ids, labTestId)))}
                className="text-start wrap-anywhere hover:text-accent"
              >
                <span aria-hidden="true">{isOpen ? '▾' : '▸'}</span> <b className="font-semibold">{shortCode}</b>{' '}
                <span className="text-small text-muted">· {summary(test)}</span>
              </button>
              {view && (
                <>
                  <FlagBanner ids={view.recordIds} timeZone={timeZone} />
                  <Steps view={view} since={since} timeZone={timeZone} only={isOpen ? undefined : isUnusual} />
                  <WhyLate reasons={view.state.sloBreachReasons} />
                </>
              )}
            </li>
          );
        })}
    </ul>
  );
}

export const WhyLate = ({ reasons }: { reasons: readonly string[] }) =>
  reasons.length > 0 && <p className="text-small wrap-anywhere">Why late: {reasons.join('; ')}</p>;

/** A change to a patient's results after they were released. */
export type ReleasedRevision = { id: string; shortCode: string; at: string; by: string; reason: string };

/** Lists the corrections of an invoice's released tests, the newest first. */
export function revisionsOf({ tests }: Pick<WorkInvoiceLine, 'tests'>, views: TestViews): ReleasedRevision[] {
  // A test that was corrected twice gives two entries with the same short code, told apart by the
  // record id.
  const found = tests.flatMap(({ labTestId, shortCode }) => {
    const view = views.get(labTestId);
    if (!view) return [];
    return view.records.flatMap(record =>
      record.type === 'LabTestRevised'
        ? [{ id: record.id, shortCode, at: record.occurredAt, by: nameIn(view, record.staffId), reason: record.reason }]
        : [],
    );
  });
  // flatMap made a new array, so sorting it in place leaves the line and the views untouched. For
  // 10:00 and 10:30 the difference puts 10:30 first.
  return found.sort((a, b) => Date.parse(b.at) - Date.parse(a.at));
}
