import { memo, useId } from 'react';
import { Button } from '../buttons/button.tsx';
import { IconButton } from '../buttons/icon-button.tsx';
import { classes } from '../theme/classes.ts';
import type { MailboxAction, MailboxItem } from './arrange.ts';

type MailboxRowProps = { item: MailboxItem; selected: boolean; tabStop: boolean; onSelect: (id: string) => void };

/**
 * A row of two lines that is one button; its own actions stand over the end of the first line while they show. Of a long list
 * only the rows that changed are drawn again, so that it answers a key at once.
 */
export const MailboxRow = memo(function MailboxRow({ item, selected, tabStop, onSelect }: MailboxRowProps) {
  const secondLine = useId();
  const { actions = [] } = item;
  return (
    <li className="group/row relative [contain-intrinsic-height:auto_55px] [content-visibility:auto]">
      <button
        type="button"
        data-row={item.id}
        aria-label={item.label}
        aria-describedby={secondLine}
        aria-current={selected || undefined}
        title={item.label}
        tabIndex={tabStop ? 0 : -1}
        onClick={() => onSelect(item.id)}
        className={classes(
          'block w-full border-b border-l-3 py-2 pr-3 pl-2.5 text-start focus-visible:-outline-offset-2',
          selected ? 'border-l-accent bg-accent-tint' : 'border-l-transparent hover:bg-hover',
        )}
      >
        <span className="flex items-baseline gap-2">
          <span className={classes('min-w-0 flex-1 truncate text-body font-semibold', item.muted ? 'text-muted' : 'text-ink')}>
            {item.title}
          </span>
          {item.aside !== undefined && (
            <span
              className={classes(
                'shrink-0 text-small tabular-nums',
                actions.length > 0 && 'group-focus-within/row:invisible group-hover/row:invisible',
                actions.length > 0 && selected && 'invisible',
              )}
            >
              {item.aside}
            </span>
          )}
        </span>
        <span id={secondLine} className="flex items-baseline gap-2 text-small text-muted">
          <span className="min-w-0 flex-1 truncate">{item.detail || '\u00a0'}</span>
          {item.status !== undefined && (
            <span className="shrink-0 **:data-pill:bg-transparent **:data-pill:p-0 **:data-[pill=critical]:text-warn">
              {item.status}
            </span>
          )}
        </span>
      </button>
      {actions.length > 0 && (
        <span
          className={classes(
            'absolute top-px right-2 gap-1',
            selected ? 'flex' : 'hidden group-focus-within/row:flex group-hover/row:flex',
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

function RowAction({ action: { label, icon, danger, onSelect } }: { action: MailboxAction }) {
  const variant = danger ? 'danger' : 'default';
  if (icon) return <IconButton icon={icon} label={label} collapse="always" variant={variant} onClick={onSelect} />;
  return (
    <Button size="xs" variant={variant} onClick={onSelect}>
      {label}
    </Button>
  );
}
