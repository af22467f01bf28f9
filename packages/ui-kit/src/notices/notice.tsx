import type { ReactNode } from 'react';
import { classes } from '../theme/classes.ts';

const ROLES = { info: undefined, problem: 'alert', done: 'status' } as const;

/**
 * One line of words beside a form. A problem is announced at once and stays until the screen takes it away. What was done is
 * announced too, if the line stood there before it had words.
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
