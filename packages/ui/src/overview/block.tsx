// The cards of Home. Each shows one block's reading, and in its own place why that brought nothing.
import { classes, Loading, type LoadSource, Notice, Section, Surface } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import type { BlockState } from './use-block.ts';

type BlockProps<Data> = {
  title: string;
  block: BlockState<Data>;
  /** Where it is read. */
  from: LoadSource;
  /** A height as a class, kept free for what is still read, so that nothing below it moves. */
  room?: string;
  /** Draws what was read. */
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

/** Figures under a heading. */
export function StatSection<Data>({ children, ...block }: BlockProps<Data>) {
  return <Block {...block}>{data => <ul className="divide-y">{children(data)}</ul>}</Block>;
}

/** "late" and "warn" ask for attention; "ok" is as it should be. */
export type FigureTone = 'neutral' | 'ok' | 'late' | 'warn';

type FigureRowProps = {
  label: string;
  value: string;
  detail?: string | undefined;
  tone?: FigureTone | undefined;
  /** Opens the screen that the figure comes from. */
  onOpen?: (() => void) | undefined;
};

/** A button over the whole row of a card's list, whose ground under the pointer reaches a little into the card's inset. */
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

/** How a screen reader says a figure whose whole row is one button. */
export const figureName = (label: string, value: string, detail?: string): string =>
  `${label}: ${value}${detail ? `, ${detail}` : ''}`;
