import type { ReactNode } from 'react';
import { classes } from '../src/index.ts';

/** One component in one or more of its states, under a name that the tests find it by. */
export function Specimen({ name, className, children }: { name: string; className?: string; children: ReactNode }) {
  return (
    <section aria-label={name} className="min-w-0">
      <h2 className="mb-2 border-b pb-1 text-small font-semibold text-muted">{name}</h2>
      <div className={classes(className ?? 'flex flex-wrap items-start gap-3')}>{children}</div>
    </section>
  );
}

/** What a component has reported so far. */
export function Reported({ calls }: { calls: readonly unknown[] }) {
  return (
    <output className="block font-mono text-tiny text-muted">
      Reported: {calls.length === 0 ? 'nothing' : calls.map(call => JSON.stringify(call)).join(' ')}
    </output>
  );
}
