import type { ReactNode } from 'react';
import { classes } from '../theme/classes.ts';

/** One line of words beside a form; a problem is announced at once and stays until the screen takes it away. */
export function Notice({ tone = 'info', children }: { tone?: 'info' | 'problem'; children: ReactNode }) {
  const problem = tone === 'problem';
  return (
    <p role={problem ? 'alert' : undefined} className={classes('text-small font-semibold', problem ? 'text-warn' : 'text-muted')}>
      {children}
    </p>
  );
}
