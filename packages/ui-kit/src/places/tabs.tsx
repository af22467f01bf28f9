import { handleArrowKeysInTabs } from '../filters/tab-keys.ts';
import { BoldWidthText } from '../marks/bold-width-text.tsx';
import { classes } from '../theme/classes.ts';

export type TabItem = {
  id: string;
  label: string;
  /** A number after the label. Shown if it is above zero. */
  count?: number;
};

export type TabsProps = {
  label: string;
  items: readonly TabItem[];
  active: string;
  onSelect: (id: string) => void;
  /** Returns the element id for a tab. */
  tabId?: (id: string) => string;
  /** The element id of the panel below the tabs. */
  panelId?: string;
  /** The background of the panel below the tabs, and of the chosen tab. */
  tone?: 'card' | 'paper';
  /** Draws the tabs in a less prominent style, for tabs below other tabs. */
  underline?: boolean;
};

/** Renders only a row of tabs. The caller renders the panel below it. */
export function Tabs({ label, items, active, onSelect, tabId, panelId, tone = 'card', underline = false }: TabsProps) {
  const look = underline ? underlinedLook : folderLook;
  return (
    <div
      role="tablist"
      aria-label={label}
      className={classes('-mb-px flex min-w-0 flex-wrap', underline ? 'gap-5 border-b' : 'gap-0.5')}
      onKeyDown={event => {
        handleArrowKeysInTabs(
          event,
          items.map(item => item.id),
          active,
          onSelect,
        );
      }}
    >
      {items.map(item => {
        const chosen = item.id === active;
        return (
          <span key={item.id} role="presentation" className={look(chosen, tone)}>
            <button
              type="button"
              role="tab"
              id={tabId?.(item.id)}
              aria-selected={chosen}
              aria-controls={chosen ? panelId : undefined}
              aria-label={item.count ? `${item.label}, ${item.count}` : undefined}
              tabIndex={chosen ? 0 : -1}
              onClick={() => onSelect(item.id)}
              className="inline-flex min-h-9 items-center gap-1.5 px-0.5 focus-visible:-outline-offset-2"
            >
              <BoldWidthText>{item.label}</BoldWidthText>
              {Boolean(item.count) && (
                <span className="rounded-full bg-accent-tint px-1.5 text-tiny font-semibold text-accent tabular-nums">
                  {item.count}
                </span>
              )}
            </button>
          </span>
        );
      })}
    </div>
  );
}

const TAB = 'inline-flex items-center text-body';

function folderLook(chosen: boolean, tone: 'card' | 'paper'): string {
  const panel = tone === 'paper' ? 'bg-paper' : 'bg-sheet';
  return classes(
    TAB,
    'relative z-1 rounded-t-sheet border border-b-0 px-3',
    chosen ? `${panel} font-bold text-ink` : 'border-transparent font-semibold text-muted hover:text-ink',
  );
}

function underlinedLook(chosen: boolean): string {
  return classes(
    TAB,
    '-mb-px border-b-3',
    chosen ? 'border-accent font-bold text-accent' : 'border-transparent font-semibold text-muted hover:border-edge',
  );
}
