import type { LineTest } from '@orvane/application';
import { classes, Pill, type PillTone } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { TubeCap } from './tube-cap.tsx';

export type SampleCardProps = {
  sample: string;
  /** The state of the sample, such as "to take". It is part of the card's accessible name. */
  what: string;
  tag: { text: string; tone: PillTone };
  /** Shows the card paler. Used for a sample that the user hasn't selected for collection. */
  dim?: boolean;
  tests: readonly LineTest[];
  children: ReactNode;
};

/** The card of one tube or container: which sample it holds, and the tests made from it. */
export function SampleCard({ sample, what, tag, dim = false, tests, children }: SampleCardProps) {
  return (
    <section
      aria-label={`${sample} ${what}`}
      className={classes('grid content-start gap-2 rounded-sheet border bg-paper p-3', dim && 'opacity-60')}
    >
      <div className="flex items-center gap-2">
        <TubeCap sampleType={sample} />
        <h3 className="min-w-0 flex-1 text-lead font-semibold wrap-anywhere">{sample}</h3>
        <Pill tone={tag.tone}>{tag.text}</Pill>
      </div>
      {children}
      <TestNotes tests={tests} />
    </section>
  );
}

/** Lists which container each test needs, and how the patient has to prepare. */
export function TestNotes({ tests }: { tests: readonly LineTest[] }) {
  const noted = tests.filter(({ container, preparation }) => container || preparation);
  if (noted.length === 0) return null;
  return (
    <ul className="grid gap-0.5 text-small text-muted">
      {noted.map(({ labTestId, shortCode, container, preparation }) => (
        <li key={labTestId} className="wrap-anywhere">
          {joinWithDots(shortCode, container, preparation)}
        </li>
      ))}
    </ul>
  );
}
