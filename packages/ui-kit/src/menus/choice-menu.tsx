import { type KeyboardEvent, useId, useLayoutEffect } from 'react';
import { useFirstLetterSearch } from '../fields/first-letters.ts';
import { Labelled } from '../fields/labelled.tsx';
import { type SelectFieldProps, selectBoxClasses } from '../fields/select-field.tsx';
import { classes } from '../theme/classes.ts';
import { RadioMenuItem } from './radio-menu-item.tsx';
import { MENU_BOX, useMenu } from './use-menu.ts';

/**
 * The keys that open this menu besides Enter and Space. There are none, because the arrow keys select the next record in the
 * screen's list.
 */
const NO_KEYS: ReadonlySet<string> = new Set();

type ChoiceMenuProps<Value extends string> = SelectFieldProps<Value> & {
  /** Called after every choice, even of the current value, so that the caller can move the focus to another element. */
  onChosen?: () => void;
};

/**
 * A menu for choices that take effect at once, such as sending a test to another lab. In the browser's own select, arrow keys
 * change the value even while the list is closed. Here, the value changes only when the user picks an option.
 */
export function ChoiceMenu<Value extends string>(props: ChoiceMenuProps<Value>) {
  const { label, labelStyle = 'stacked', className, value, options, onChange, onChosen } = props;
  const id = useId();
  const menu = useMenu(NO_KEYS);
  const { open } = menu;
  const { ref: box } = menu.menu;
  const findByLetters = useFirstLetterSearch();
  const now = options.find(option => option.value === value)?.label ?? '';

  // The current option gets the focus first, so that Enter right after opening changes nothing.
  useLayoutEffect(() => {
    if (open) box.current?.querySelector<HTMLElement>('[aria-checked=true]')?.focus();
  }, [open, box]);

  function choose(chosen: Value) {
    if (chosen !== value) onChange(chosen);
    onChosen?.();
  }
  function takeKey(event: KeyboardEvent<HTMLElement>) {
    menu.handleItemKeys(event);
    const rows = [...(box.current?.querySelectorAll<HTMLElement>('[role=menuitemradio]') ?? [])];
    const at = options[rows.indexOf(event.target as HTMLElement)]?.value ?? '';
    findByLetters(event, { value: at, options, onChange: found => rows[options.findIndex(o => o.value === found)]?.focus() });
  }

  return (
    <Labelled id={id} label={label} labelStyle={labelStyle} className={className}>
      <button
        {...menu.button}
        id={id}
        type="button"
        aria-label={`${label}: ${now}`}
        title={now}
        className={classes(selectBoxClasses(props), 'choice-mark text-start')}
      >
        {now}
      </button>
      {open && (
        <div
          {...menu.menu}
          role="menu"
          aria-label={label}
          onKeyDown={takeKey}
          className={classes(
            MENU_BOX,
            'max-h-[60vh] w-max max-w-85 min-w-[anchor-size(width)] overflow-y-auto [position-area:bottom_span-right] [position-try-fallbacks:flip-block,flip-inline,flip-block_flip-inline]',
          )}
        >
          {options.map(option => (
            <RadioMenuItem
              key={option.value}
              label={option.label}
              chosen={option.value === value}
              onChoose={() => menu.choose(() => choose(option.value))}
            />
          ))}
        </div>
      )}
    </Labelled>
  );
}
