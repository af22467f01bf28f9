import { handleArrowKeysInTabs } from '../filters/tab-keys.ts';
import { BoldWidthText } from '../marks/bold-width-text.tsx';
import { classes } from '../theme/classes.ts';

export type TabItem = {
  id: string;
  label: string;
  /** A number after the label. Shown if it is above zero. */
  count?: number;
  /** If given, the tab shows a dot before its label, and this text is added to its accessible name. */
  note?: string;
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
  onClose?: (id: string) => void;
  addTab?: { label: string; onAdd: () => void; title?: string };
};

/** Renders only a row of tabs. The caller renders the panel below it. */
export function Tabs({
  label,
  items,
  active,
  onSelect,
  tabId,
  panelId,
  tone = 'card',
  underline = false,
  onClose,
  addTab,
}: TabsProps) {
  const look = underline ? underlinedLook : folderLook;
  return (
    <div className={classes('flex min-w-0 flex-wrap', '-mb-px', underline ? 'gap-5 border-b' : 'gap-0.5')}>
      <div
        role="tablist"
        aria-label={label}
        className="contents"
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
          const name = [item.label, item.count || undefined, item.note].filter(Boolean).join(', ');
          return (
            <span key={item.id} role="presentation" className={look(chosen, tone)}>
              <button
                type="button"
                role="tab"
                id={tabId?.(item.id)}
                aria-selected={chosen}
                aria-controls={chosen ? panelId : undefined}
                aria-label={name === item.label ? undefined : name}
                tabIndex={chosen ? 0 : -1}
                onClick={() => onSelect(item.id)}
                className="inline-flex min-h-9 items-center gap-1.5 px-0.5 focus-visible:-outline-offset-2"
              >
                {item.note && <span className="size-2 rounded-full bg-warn" />}
                <BoldWidthText>{item.label}</BoldWidthText>
                {Boolean(item.count) && (
                  <span className="rounded-full bg-accent-tint px-1.5 text-tiny font-semibold text-accent tabular-nums">
                    {item.count}
                  </span>
                )}
              </button>
              {onClose && (
                <button
                  type="button"
                  aria-label={`Close ${item.label}`}
                  title={`Close ${item.label}`}
                  onClick={() => onClose(item.id)}
                  className="ml-1 grid size-5 place-items-center rounded-tag text-muted hover:bg-hover hover:text-ink"
                >
                  <span aria-hidden="true">×</span>
                </button>
              )}
            </span>
          );
        })}
      </div>
      {addTab && (
        <button
          type="button"
          title={addTab.title}
          onClick={addTab.onAdd}
          className="min-h-9 rounded-t-sheet border border-dashed border-edge px-3 text-body text-muted hover:text-ink"
        >
          {addTab.label}
        </button>
      )}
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
