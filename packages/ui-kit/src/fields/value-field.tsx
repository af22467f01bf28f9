import { type ChangeEvent, type InputHTMLAttributes, type Ref, useImperativeHandle, useRef } from 'react';
import { BOX_BASE, CONTROL_HEIGHT, FIELD_RADIUS } from '../buttons/control-looks.ts';
import { classes } from '../theme/classes.ts';
import { replaceControlCharacters } from './unseen-characters.ts';

type ValueControl = HTMLInputElement | HTMLTextAreaElement;

export const VALUE_SIZES = {
  md: { height: CONTROL_HEIGHT.md, text: 'px-3 text-base' },
  sm: { height: CONTROL_HEIGHT.sm, text: 'px-2 text-body' },
};

export type ValueFieldProps = Omit<InputHTMLAttributes<ValueControl>, 'size'> & {
  /** The label for screen readers. The row around the field shows the visible label. */
  label: string;
  size?: keyof typeof VALUE_SIZES;
  /** Marks the value as outside its normal range. The row must say so in words too. */
  outside?: boolean;
  /** Set this for a value in words. It gets a narrower font than numbers, to fit into the same column. */
  words?: boolean;
  /** Set this for a text of several lines. The box grows with the text. */
  multiline?: boolean;
  rows?: number;
  ref?: Ref<ValueControl | null>;
};

/** A text box for one value in a row of values, such as a test result. The row must also show a visible label. */
export function ValueField({
  label,
  size = 'md',
  outside = false,
  words = false,
  multiline = false,
  rows = 2,
  className,
  onChange,
  ref,
  ...rest
}: ValueFieldProps) {
  const control = useRef<ValueControl>(null);
  useImperativeHandle<ValueControl | null, ValueControl | null>(ref, () => control.current);
  const keep = (node: ValueControl | null) => {
    control.current = node;
  };
  const look = classes(
    'block w-full border',
    BOX_BASE,
    FIELD_RADIUS,
    VALUE_SIZES[size].text,
    colours(outside, rest.readOnly ?? false),
    words ? 'text-small!' : !multiline && 'font-mono tabular-nums',
    multiline ? 'field-sizing-content min-h-20 resize-y py-1.5' : `${VALUE_SIZES[size].height} text-end font-semibold`,
    className,
  );
  const shared = {
    'aria-label': label,
    autoComplete: 'off',
    ...rest,
    ref: keep,
    className: look,
    onChange(event: ChangeEvent<ValueControl>) {
      replaceControlCharacters(event.target);
      onChange?.(event);
    },
  };
  return multiline ? <textarea {...shared} rows={rows} /> : <input type="text" {...shared} />;
}

function colours(outside: boolean, flat: boolean): string {
  const ink = outside ? 'text-late' : 'text-ink';
  if (flat) return `${ink} border-transparent bg-transparent`;
  return outside ? `${ink} border-late bg-late-tint` : `${ink} border-edge bg-paper`;
}
