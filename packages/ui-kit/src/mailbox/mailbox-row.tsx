import { memo, useId } from 'react';
import { Button } from '../buttons/button.tsx';
import { IconButton } from '../buttons/icon-button.tsx';
import { classes } from '../theme/classes.ts';
import type { MailboxAction, MailboxItem } from './arrange.ts';

type MailboxRowProps = {
  item: MailboxItem;
  selected: boolean;
  tabStop: boolean;
  /**
   * True if the row's work is done. The row then stays in the list only so that no other row moves. It is disabled, unless its
   * record is still open.
   */
  gone: boolean;
  /** Whether the row is in view or close to it. Other rows have no text yet. */
  near: boolean;
  onPress: (id: string, byKey: boolean) => void;
};

/**
 * A list row with two lines of text, which acts as one button. To keep long lists fast, only rows near the visible part contain
 * text.
 */
export const MailboxRow = memo(function MailboxRow({ item, selected, tabStop, gone, near, onPress }: MailboxRowProps) {
  const secondLine = useId();
  const { actions = [] } = item;
  const takesNothing = gone && !selected;
  const hasActions = actions.length > 0 && !(takesNothing && item.doneText);
  return (
    <li className="group/row relative">
      <button
        type="button"
        data-row={item.id}
        aria-label={item.label}
        aria-describedby={secondLine}
        aria-current={selected || undefined}
        aria-disabled={takesNothing || undefined}
        title={item.label}
        tabIndex={tabStop ? 0 : -1}
        // `detail` counts clicks. It is 0 if a key pressed the button.
        onClick={({ detail }) => onPress(item.id, detail === 0)}
        className={classes(
          'block min-h-13.75 w-full border-b border-l-3 py-2 pr-3 pl-2.5 text-start focus-visible:-outline-offset-2',
          selected ? 'border-l-accent bg-accent-tint' : 'border-l-transparent',
          takesNothing ? 'cursor-not-allowed *:opacity-50' : !selected && 'hover:bg-hover',
        )}
      >
        {near && <Lines item={item} selected={selected} gone={gone} secondLine={secondLine} />}
      </button>
      {hasActions && (
        <span
          className={classes(
            'absolute top-px right-2 gap-1',
            selected ? 'flex' : 'hidden group-focus-within/row:flex',
            !takesNothing && 'group-hover/row:flex',
          )}
        >
          {actions.map(action => (
            <RowAction key={action.label} action={action} />
          ))}
        </span>
      )}
    </li>
  );
});

type LinesProps = Pick<MailboxRowProps, 'item' | 'selected' | 'gone'> & { secondLine: string };

/**
 * The row's two lines of text. If `gone` is true, the row's data is no longer updated. The amount and the status are then hidden,
 * because they may be outdated.
 */
function Lines({ item, selected, gone, secondLine }: LinesProps) {
  const hasActions = item.actions !== undefined && item.actions.length > 0;
  return (
    <>
      <span className="flex items-baseline gap-2">
        <span className={classes('min-w-0 flex-1 truncate text-body font-semibold', item.muted ? 'text-muted' : 'text-ink')}>
          {item.title}
        </span>
        {item.aside !== undefined && !gone && (
          <span
            className={classes(
              'shrink-0 text-small tabular-nums',
              hasActions && 'group-focus-within/row:invisible group-hover/row:invisible',
              hasActions && selected && 'invisible',
            )}
          >
            {item.aside}
          </span>
        )}
      </span>
      <span id={secondLine} className="flex items-baseline gap-2 text-small text-muted">
        <span className="min-w-0 flex-1 truncate">{(gone && item.doneText?.()) || item.detail || '\u00a0'}</span>
        {item.status !== undefined && !gone && (
          <span className="shrink-0 **:data-pill:bg-transparent **:data-pill:p-0 **:data-[pill=critical]:text-warn">
            {item.status}
          </span>
        )}
      </span>
    </>
  );
}

function RowAction({ action: { label, icon, danger, onSelect } }: { action: MailboxAction }) {
  const variant = danger ? 'danger' : 'default';
  if (icon) return <IconButton icon={icon} label={label} collapse="always" variant={variant} onClick={onSelect} />;
  return (
    <Button size="xs" variant={variant} onClick={onSelect}>
      {label}
    </Button>
  );
}
