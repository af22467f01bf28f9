import { classes } from '../theme/classes.ts';
import { Figure } from './figure.tsx';

export type AmountProps = {
  /** The amount in whole paise, which may be negative. */
  paise: number;
  format: (paise: number) => string;
  /** Shows a plus or minus sign and a colour. Zero is shown as a dash. */
  signed?: boolean;
  /** Crosses the amount out because it no longer counts, as on a voided payment. */
  struck?: boolean;
};

export function Amount({ paise, format, signed = false, struck = false }: AmountProps) {
  const tone = struck || (signed && paise === 0) ? 'text-muted' : signed ? (paise > 0 ? 'text-ok' : 'text-warn') : '';
  const text = signed ? signedText(paise, format) : format(paise);
  return <Figure text={text} className={classes(tone, struck && 'line-through')} />;
}

function signedText(paise: number, format: (paise: number) => string): string {
  if (paise === 0) return '—';
  return paise > 0 ? `+${format(paise)}` : `\u2212${format(-paise)}`;
}
