import type { RunTest } from '@orvane/application';
import { bringIntoView, classes } from '@orvane/ui-kit';
import { useEffect, useRef } from 'react';
import { isSavingHeldUp, saveWords } from '../entry/save-words.ts';
import type { SaveState } from '../entry/use-autosave.ts';
import type { Entry } from '../entry/use-entry.ts';
import { ENTRY_PROBLEMS, TEST_SPLIT } from '../entry-problems.ts';
import { describeRowProgress } from './run-progress.ts';

type RunStatusProps = { row: RunTest; entry: Entry; saves: SaveState };

const WARNING = 'font-bold text-warn';

/** The last cell of a row. Shows the state of the test, how many of its values are typed, and whether they are saved. */
export function RunStatus({ row, entry, saves }: RunStatusProps) {
  const isHeldUp = isSavingHeldUp(saves);
  const typed =
    saves.status === 'idle' && row.patient.held && !row.split ? describeRowProgress([...entry.evaluated.values()]) : '';
  // A test that must be repeated isn't complete until a value is typed again.
  const progress = row.isUnchangedSinceSentBack && typed.startsWith('Full') ? 'Old values: retype or tick' : typed;
  const progressLook =
    progress === 'Full' ? 'font-bold text-ok' : progress.startsWith('Full') ? 'font-bold text-soon' : 'text-muted';
  const lines: [string | undefined, string][] = [
    [row.stage === 'submitted' ? 'Waiting for approval' : '', 'text-muted'],
    [saveWords(saves), 'text-muted'],
    [progress, progressLook],
    [entry.problems.length > 0 && !isHeldUp ? 'A value refused as typed is not saved.' : '', 'animate-settled text-muted'],
    [row.patient.held ? '' : ENTRY_PROBLEMS.PATIENT_NOT_HELD, WARNING],
    [row.split ? TEST_SPLIT : '', WARNING],
  ];
  const place = useRef<HTMLDivElement>(null);
  // A problem with saving may appear when the focus is already several rows further on. So its message is scrolled into view.
  useEffect(() => {
    if (isHeldUp) bringIntoView(place.current);
  }, [isHeldUp]);
  return (
    <div ref={place} role={isHeldUp ? 'alert' : undefined} className="grid text-small">
      {lines.map(
        ([words, look]) =>
          words && (
            <span key={words} className={classes(isHeldUp ? WARNING : look)}>
              {words}
            </span>
          ),
      )}
    </div>
  );
}
