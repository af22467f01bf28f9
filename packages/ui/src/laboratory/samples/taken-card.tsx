/*
 * Shows a taken sample with a row of actions for each of its tests. The card keeps no state:
 * clicks go to `work`, the object that `useCollection` returns. Rejecting first opens a dialog
 * through `startRejecting`, whereas undoing sends its request at once. Both are disabled while a
 * request runs.
 */
import type { LineTest } from '@orvane/application';
import { Button, RowMenu } from '@orvane/ui-kit';
import { stageText } from '../lab-text.ts';
import { SampleCard } from './sample-card.tsx';
import type { Collecting } from './use-collection.ts';

/** The card of a sample that was taken and whose results aren't released yet. Each of its tests can be rejected. */
export function TakenCard({ sample, tests, work }: { sample: string; tests: readonly LineTest[]; work: Collecting }) {
  // The undo menu is left out, not disabled, if `canUndo` refuses. That is decided for each test,
  // so a card can offer it for a test that is still "collected" and not for its neighbour that is
  // "submitted".
  return (
    <SampleCard sample={sample} what="taken" tag={{ text: 'Taken', tone: 'ok' }} tests={tests}>
      <ul className="grid gap-1">
        {tests.map(test => (
          <li key={test.labTestId} className="flex items-center gap-2">
            <span className="min-w-0 flex-1 wrap-anywhere">
              <b className="font-semibold">{test.shortCode}</b>{' '}
              <span className="text-small text-muted">{stageText(test.stage)}</span>
            </span>
            <span role="group" aria-label={`${test.shortCode} actions`} className="flex shrink-0 items-center gap-1">
              <Button
                size="xs"
                aria-label={`Reject ${test.shortCode}`}
                disabled={work.busy}
                onClick={() => work.startRejecting(test)}
              >
                Reject
              </Button>
              {work.canUndo(test) && (
                <RowMenu
                  label={`More for ${test.shortCode}`}
                  items={[{ label: `Undo ${test.shortCode} collection`, disabled: work.busy, onSelect: () => work.undo(test) }]}
                />
              )}
            </span>
          </li>
        ))}
      </ul>
    </SampleCard>
  );
}
