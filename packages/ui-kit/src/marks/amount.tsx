import { classes } from '../theme/classes.ts';
import { Figure } from './figure.tsx';

export type AmountProps = {
  /** Whole paise; below zero is money the other way. */
  paise: number;
  format: (paise: number) => string;
  /** Writes the sign and its colour; zero becomes a dash. */
  signed?: boolean;
  /** The amount no longer counts. */
  struck?: boolean;
};

/** An amount of money. */
export function Amount({ paise, format, signed = false, struck = false }: AmountProps) {
  const tone = struck || (signed && paise === 0) ? 'text-muted' : signed ? (paise > 0 ? 'text-ok' : 'text-warn') : '';
  const text = signed ? signedText(paise, format) : format(paise);
  return <Figure text={text} className={classes(tone, struck && 'line-through')} />;
}

function signedText(paise: number, format: (paise: number) => string): string {
  if (paise === 0) return '—';
  return paise > 0 ? `+${format(paise)}` : `\u2212${format(-paise)}`;
}
