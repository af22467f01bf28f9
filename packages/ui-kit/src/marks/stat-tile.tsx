/*
 * Draws a labelled figure as a card, which is a button if `onOpen` is given and a plain box
 * otherwise. Both share the same look and content. The number sits in a container of its own,
 * whose width limits its font size.
 */
import type { ReactNode } from 'react';
import { classes } from '../theme/classes.ts';
import { fitNumberFontSize } from './fit-number-font-size.ts';

const TONES = { neutral: 'text-ink', late: 'text-late', warn: 'text-warn', ok: 'text-ok' };

export type StatTileProps = {
  label: string;
  value: string | number;
  tone?: keyof typeof TONES;
  detail?: string;
  /** Opens the screen with the records from which `value` was calculated. */
  onOpen?: () => void;
  /** A text below the number, for example what the number consists of. */
  children?: ReactNode;
};

export function StatTile({ label, value, tone = 'neutral', detail, onOpen, children }: StatTileProps) {
  const look = 'flex w-full flex-col rounded-sheet border bg-paper px-3 py-3 text-start shadow-raised';
  const content = (
    <>
      <span className="text-small text-muted">{label}</span>
      <span className={classes('@container text-figure font-semibold tabular-nums', TONES[tone])}>
        <span style={{ fontSize: fitNumberFontSize(String(value)) }}>{value}</span>
      </span>
      {detail && <span className="text-small text-muted">{detail}</span>}
      {children}
    </>
  );
  if (!onOpen) return <div className={look}>{content}</div>;
  // The name replaces the whole content for screen readers, so `children` isn't part of it. With a
  // detail it reads "Samples to collect: 12, 3 of them late".
  const name = `${label}: ${value}${detail ? `, ${detail}` : ''}`;
  return (
    <button type="button" aria-label={name} onClick={onOpen} className={classes(look, 'hover:shadow-lifted')}>
      {content}
    </button>
  );
}
