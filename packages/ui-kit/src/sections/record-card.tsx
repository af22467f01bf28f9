import type { ReactNode } from 'react';
import { PAPER } from './surface.tsx';

export type RecordCardProps = {
  label: string;
  title: ReactNode;
  /** A short grey text beside the title. */
  aside?: ReactNode;
  /** Grey text under the title. */
  line?: ReactNode;
  /** Labelled values beside the title. Each label must be unique. */
  facts?: readonly { label: string; value: ReactNode }[];
  actions?: ReactNode;
};

/** A card with the most important facts of one record, such as a patient. */
export function RecordCard({ label, title, aside, line, facts = [], actions }: RecordCardProps) {
  return (
    <section aria-label={label} className={`${PAPER} px-3 py-3 text-ink`}>
      {/* Each fact has a vertical line before it. `overflow-x-clip` hides the line of a fact that begins a new row. */}
      <div className="flex flex-wrap items-center gap-x-6 gap-y-3 overflow-x-clip px-1 wrap-anywhere">
        <div className="min-w-56 flex-1">
          <div className="flex flex-wrap items-baseline gap-x-2">
            <span data-record="" className="font-title text-title font-bold">
              {title}
            </span>
            {aside && <span className="text-small text-muted">{aside}</span>}
          </div>
          {line && <div className="text-small text-muted">{line}</div>}
        </div>
        {facts.length > 0 && (
          <dl className="flex flex-wrap gap-x-6 gap-y-3">
            {facts.map(fact => (
              <div key={fact.label} className="relative before:absolute before:inset-y-0 before:-left-3 before:border-l">
                <dt className="text-tiny text-muted">{fact.label}</dt>
                <dd className="font-semibold">{fact.value}</dd>
              </div>
            ))}
          </dl>
        )}
        {actions && <div className="flex flex-wrap items-center gap-2">{actions}</div>}
      </div>
    </section>
  );
}
