// The cards on the Home page. Each card loads its own data and shows its own errors.
import { classes, Loading, type LoadSource, Notice, Section, Surface } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import type { BlockState } from './use-block.ts';

type BlockProps<Data> = {
  title: string;
  block: BlockState<Data>;
  /** Whether the data comes from this computer or from the server. */
  from: LoadSource;
  /** A CSS class with the card's height while loading, so that the cards below don't move. */
  room?: string;
  children: (data: Data) => ReactNode;
};

export function Block<Data>({ title, block, from, room, children }: BlockProps<Data>) {
  const { data, problem, offline, needsLogin, reload } = block;
  const isReading = data === null && !problem && !offline && !needsLogin;
  return (
    <Surface tone="paper" className="px-4 pt-3 pb-2">
      <Section title={title}>
        <div className="grid gap-2">
          {offline && <Notice>Needs a connection</Notice>}
          {needsLogin && <Notice>Log in online to see this.</Notice>}
          {problem && <Notice tone="problem">{problem}</Notice>}
          {isReading && (
            <div className={room}>
              <Loading from={from} onRetry={reload} />
            </div>
          )}
          {data !== null && children(data)}
        </div>
      </Section>
    </Surface>
  );
}

/** A card with a list of numbers. */
export function StatSection<Data>({ children, ...block }: BlockProps<Data>) {
  return <Block {...block}>{data => <ul className="divide-y">{children(data)}</ul>}</Block>;
}

/** "late" highlights a number if tests are late, and "warn" if something else needs attention. "ok" means that all is well. */
export type FigureTone = 'neutral' | 'ok' | 'late' | 'warn';

type FigureRowProps = {
  label: string;
  value: string;
  detail?: string | undefined;
  tone?: FigureTone | undefined;
  /** Opens the page that the number in `value` comes from. */
  onOpen?: (() => void) | undefined;
};

/** The classes of a button that covers a whole row of a card. Its hover background extends slightly into the card's padding. */
export const WHOLE_ROW = '-mx-2 flex w-[calc(100%+1rem)] items-center rounded-field px-2 text-start hover:bg-hover';

const VALUE_TONES: Record<FigureTone, string> = { neutral: '', ok: '', late: 'text-late', warn: 'text-warn' };

export function FigureRow({ label, value, detail, tone = 'neutral', onOpen }: FigureRowProps) {
  const content = (
    <>
      <span className="min-w-0 flex-1">
        <span className="block">{label}</span>
        {detail && <span className="block text-small text-muted">{detail}</span>}
      </span>
      <span className={classes('text-title font-semibold whitespace-nowrap', VALUE_TONES[tone])}>{value}</span>
    </>
  );
  return (
    <li>
      {onOpen ? (
        <button
          type="button"
          aria-label={figureName(label, value, detail)}
          onClick={onOpen}
          className={`${WHOLE_ROW} gap-4 py-2`}
        >
          {content}
        </button>
      ) : (
        <div className="flex items-center gap-4 py-2">{content}</div>
      )}
    </li>
  );
}

/** The name that screen readers announce for a row, if the whole row is one button. */
export const figureName = (label: string, value: string, detail?: string): string =>
  `${label}: ${value}${detail ? `, ${detail}` : ''}`;
