/*
 * Draws a row of tab buttons whose state belongs to the parent: `active` comes in, and a click or
 * an arrow key only reports the wanted tab through `onChange`. Both ways pass through `choose`,
 * which drops tabs listed in `off`. The two looks differ in classes alone: ROWS styles the
 * container, while `segmented` or `underlined` styles the buttons.
 */
import { BoldWidthText } from '../marks/bold-width-text.tsx';
import { classes } from '../theme/classes.ts';
import type { PillSize } from './filter-pills.tsx';
import { handleArrowKeysInTabs } from './tab-keys.ts';

export type PillTabsProps<Tab extends string = string> = {
  label: string;
  /** Each text is both the tab's label and its value. */
  tabs: readonly Tab[];
  /**
   * Must be one of `tabs`. Otherwise no button gets tabIndex 0, and Tab reaches none of them.
   */
  active: Tab;
  onChange: (tab: Tab) => void;
  size?: PillSize;
  /** The tabs with unsaved changes. */
  marked?: readonly Tab[];
  look?: 'segmented' | 'underline';
  /**
   * A tab without an entry shows no number, but a count of 0 is shown.
   */
  counts?: Partial<Record<Tab, number | string>>;
  /** Tabs that are disabled for the moment. They turn grey only after 300 ms, so that a short wait doesn't make them flicker. */
  off?: readonly Tab[];
};

const ROWS = {
  segmented: 'inline-flex flex-wrap rounded-field bg-ground p-0.5 inset-shadow-sunk',
  underline: 'flex flex-wrap gap-4 border-b',
};
const SIZES: Record<PillSize, string> = { md: 'min-h-8 px-3.5 text-small', sm: 'min-h-7 px-2.5 text-small' };

export function PillTabs<Tab extends string>({
  label,
  tabs,
  active,
  onChange,
  size = 'md',
  marked = [],
  look = 'segmented',
  counts,
  off = [],
}: PillTabsProps<Tab>) {
  // The `||` calls `onChange` only if the tab isn't off. Arrow keys need this check, because
  // `handleArrowKeysInTabs` doesn't know which tabs are disabled.
  const choose = (tab: Tab) => off.includes(tab) || onChange(tab);
  return (
    <div
      role="tablist"
      aria-label={label}
      onKeyDown={event => handleArrowKeysInTabs(event, tabs, active, choose)}
      className={ROWS[look]}
    >
      {tabs.map(tab => {
        const count = counts?.[tab];
        return (
          <button
            key={tab}
            type="button"
            role="tab"
            aria-selected={tab === active}
            aria-label={marked.includes(tab) ? `${tab}, not saved` : undefined}
            tabIndex={tab === active ? 0 : -1}
            disabled={off.includes(tab)}
            onClick={() => choose(tab)}
            className={classes(
              'inline-flex items-center gap-1.5 whitespace-nowrap disabled:cursor-not-allowed disabled:opacity-50 disabled:transition-all disabled:delay-300',
              look === 'segmented' ? segmented(size, tab === active) : underlined(tab === active),
            )}
          >
            <BoldWidthText>{tab}</BoldWidthText>
            {count !== undefined && (
              <span aria-hidden="true" className="font-normal text-muted tabular-nums">
                {count}
              </span>
            )}
            {marked.includes(tab) && <span className="size-1.5 rounded-full bg-accent" />}
          </button>
        );
      })}
    </div>
  );
}

function segmented(size: PillSize, chosen: boolean): string {
  return classes(
    SIZES[size],
    'rounded-tag',
    chosen ? 'bg-paper font-bold text-accent shadow-raised' : 'text-muted hover:text-ink',
  );
}

/**
 * The margin of -1px lets the button's border cover the row's bottom line. Tabs that aren't chosen
 * have a transparent border, so that choosing one doesn't change its height.
 */
function underlined(chosen: boolean): string {
  return classes(
    '-mb-px min-h-9 border-b-2 px-0.5 text-body',
    chosen ? 'border-accent font-bold text-accent' : 'border-transparent text-muted hover:border-edge hover:text-ink',
  );
}
