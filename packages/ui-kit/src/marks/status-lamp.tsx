import { classes } from '../theme/classes.ts';

const SEATS = { md: 'size-7.5', sm: 'size-5' };
const DOTS = { md: 'size-3', sm: 'size-2' };
const TONES = {
  idle: 'bg-edge',
  ok: 'bg-ok shadow-[0_0_6px_var(--color-ok)]',
  warn: 'bg-warn shadow-[0_0_6px_var(--color-warn)]',
};

/** A coloured dot that shows a state. Screen readers skip it, so the text beside it must say the same. */
export function StatusLamp({ tone, size = 'md' }: { tone: keyof typeof TONES; size?: keyof typeof SEATS }) {
  return (
    <span
      aria-hidden="true"
      data-tone={tone}
      className={classes('inline-grid shrink-0 place-items-center rounded-full bg-ground inset-shadow-sunk', SEATS[size])}
    >
      <span className={classes('rounded-full', DOTS[size], TONES[tone])} />
    </span>
  );
}
