/*
 * Draws prepared needs as a list of buttons and sends a click to the shell. Counts, texts and
 * tones arrive ready-made, so nothing is calculated here.
 */
import { classes, Section, Surface } from '@orvane/ui-kit';
import type { ShellLink } from '../menu/shell-link.ts';
import { type FigureTone, figureName, WHOLE_ROW } from './block.tsx';
import type { Need } from './needs.ts';

type NeedsYouProps = { needs: readonly Need[]; shell: Pick<ShellLink, 'openEntry' | 'openTarget'> };

/** The list of tasks that are waiting for the user. Each row opens the page for its task. */
export function NeedsYou({ needs, shell }: NeedsYouProps) {
  // Rows with a count of 0 are needs too, so the section disappears only when there are no rows at
  // all.
  if (needs.length === 0) return null;
  // `kind` tells the two shapes of `opens` apart: a target has it, a menu place doesn't. Adding a
  // `kind` to menu places would send them to the wrong call.
  const open = ({ opens }: Need) =>
    'kind' in opens ? shell.openTarget(opens) : shell.openEntry(opens.group, opens.entry, opens.tab);
  return (
    <Surface tone="paper" className="px-4 pt-3 pb-2">
      <Section title="Needs you">
        <ul className="divide-y">
          {needs.map(need => (
            <NeedRow key={need.label} need={need} onOpen={() => open(need)} />
          ))}
        </ul>
      </Section>
    </Surface>
  );
}

/** Matches a count above 0, but not "—", which stands for an unknown count. */
const WAITS = /[1-9]/;

const TONES: Record<FigureTone, string> = { neutral: '', ok: 'text-ok', late: 'text-late', warn: 'text-warn' };

/**
 * The `aria-label` replaces the button's inner text for screen readers, so it has to carry the
 * label, value and detail. "10" is set in bold, "0" and "—" are not.
 */
function NeedRow({ need: { label, value, detail, tone }, onOpen }: { need: Need; onOpen: () => void }) {
  return (
    <li>
      <button type="button" aria-label={figureName(label, value, detail)} onClick={onOpen} className={`${WHOLE_ROW} gap-3 py-2`}>
        <span className={classes('w-14 shrink-0 text-figure', WAITS.test(value) && 'font-semibold', TONES[tone])}>{value}</span>
        <span className="min-w-0 flex-1">
          <span className="block font-semibold">{label}</span>
          {detail && <span className="block text-small text-muted">{detail}</span>}
        </span>
        <span aria-hidden="true" className="text-small text-accent">
          Open
        </span>
      </button>
    </li>
  );
}
