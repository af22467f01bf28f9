import type { ReactNode } from 'react';
import { classes } from '../theme/classes.ts';

const ROLES = { info: undefined, problem: 'alert', done: 'status' } as const;

/**
 * A message beside a form. Screen readers announce a problem at once. They announce a "done" message only if the empty notice was
 * already on the page.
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
