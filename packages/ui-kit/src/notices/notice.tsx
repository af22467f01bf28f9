import type { ReactNode } from 'react';
import { classes } from '../theme/classes.ts';

const ROLES = { info: undefined, problem: 'alert', done: 'status' } as const;

/**
 * A message beside a form. With the tone `problem`, screen readers announce it at once. With `done`, they only announce text that
 * is added later, so render the notice empty first.
 */
export function Notice({ tone = 'info', children }: { tone?: keyof typeof ROLES; children: ReactNode }) {
  return (
    <p
      role={ROLES[tone]}
      className={classes('text-small font-semibold empty:absolute', tone === 'problem' ? 'text-warn' : 'text-muted')}
    >
      {children}
    </p>
  );
}
