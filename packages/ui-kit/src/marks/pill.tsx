import type { ReactNode } from 'react';
import { classes } from '../theme/classes.ts';

export type PillTone = 'late' | 'critical' | 'soon' | 'ok' | 'info' | 'neutral';

const TONES: Record<PillTone, string> = {
  late: 'bg-late-tint text-late',
  critical: 'bg-warn-fill text-on-fill',
  soon: 'bg-soon-tint text-soon',
  ok: 'bg-ok-tint text-ok',
  info: 'bg-info-tint text-info',
  neutral: 'bg-ground text-muted',
};

/** A short status or tag. The colour only repeats what the text says. Lists can restyle pills by the attribute `data-pill`. */
export function Pill({ tone = 'neutral', children }: { tone?: PillTone; children: ReactNode }) {
  return (
    <span
      data-pill={tone}
      className={classes('inline-block rounded-tag px-1.5 py-px text-tiny font-semibold whitespace-nowrap', TONES[tone])}
    >
      {children}
    </span>
  );
}

/** An alias of `Pill`. Nothing uses it any more. */
export const StatusTag = Pill;
