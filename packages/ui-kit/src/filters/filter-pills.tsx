import { BoldWidthText } from '../marks/bold-width-text.tsx';
import { classes } from '../theme/classes.ts';

export type PillSize = 'md' | 'sm';

const SIZES: Record<PillSize, string> = { md: 'min-h-8 px-3 text-small', sm: 'min-h-7 px-2.5 text-fine' };

/** The CSS classes of a filter pill. PillMenu, at the end of a line of filters, uses them too. */
export function filterPillLook(size: PillSize, pressed: boolean): string {
  return classes(
    'inline-flex max-w-full items-center justify-center rounded-full border',
    SIZES[size],
    pressed
      ? 'border-accent bg-accent-tint font-semibold text-accent ring-1 ring-accent ring-inset'
      : 'border-edge bg-paper text-ink hover:bg-hover',
  );
}

export type FilterPillItem<Id extends string = string> = {
  id: Id;
  label: string;
  count?: number;
  /** The number of digits to reserve for the count, so that the button keeps its width when the count changes. */
  digits?: number;
  title?: string;
  /** The keyboard shortcut, read by screen readers. The caller must handle the key. */
  keys?: string;
};

export type FilterPillsProps<Id extends string = string> = {
  label: string;
  items: readonly FilterPillItem<Id>[];
  active: NoInfer<Id> | null;
  /** Called with null when the active filter is pressed again. */
  onChange: (id: NoInfer<Id> | null) => void;
  size?: PillSize;
};

/** A row of filter buttons, of which at most one is active. */
export function FilterPills<Id extends string>({ label, items, active, onChange, size = 'md' }: FilterPillsProps<Id>) {
  return (
    <div role="group" aria-label={label} className={classes('flex flex-wrap', size === 'md' ? 'gap-2' : 'gap-1')}>
      {items.map(({ id, label, count, digits, title, keys }) => {
        const pressed = id === active;
        return (
          <button
            key={id}
            type="button"
            aria-pressed={pressed}
            aria-keyshortcuts={keys}
            title={title}
            onClick={() => onChange(pressed ? null : id)}
            className={filterPillLook(size, pressed)}
          >
            <BoldWidthText>{label}</BoldWidthText>
            {count !== undefined && (
              <>
                {' '}
                <span className="ml-1 text-end tabular-nums" style={digits ? { minWidth: `${digits}ch` } : undefined}>
                  {count}
                </span>
              </>
            )}
          </button>
        );
      })}
    </div>
  );
}
