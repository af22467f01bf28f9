/*
 * Draws titled blocks of content whose look depends on their surroundings. `SectionCards` sets a
 * context flag, and each `Section` below it reads the flag and adds the paper background, border
 * and padding. Elsewhere the flag is false, and the section stays bare.
 */
import { createContext, type ReactNode, useContext } from 'react';
import { classes } from '../theme/classes.ts';
import { PAPER } from './surface.tsx';

const InCards = createContext(false);

/** Draws each `Section` inside this component as a separate card. */
export function SectionCards({ children }: { children: ReactNode }) {
  // The flag also reaches sections nested deep inside other components.
  return <InCards value={true}>{children}</InCards>;
}

export const SECTION_TITLE = 'text-tiny font-semibold text-muted';

export type SectionProps = {
  title: string;
  hint?: ReactNode;
  actions?: ReactNode;
  children?: ReactNode;
};

export function Section({ title, hint, actions, children }: SectionProps) {
  const card = useContext(InCards);
  return (
    <section aria-label={title} className={classes('min-w-0', card && `${PAPER} p-4`)}>
      <div className="mb-2 flex min-h-7 flex-wrap items-center gap-2">
        <h3 className="text-lead font-semibold">{title}</h3>
        {hint}
        {actions && <div className="ml-auto flex flex-wrap items-center gap-2">{actions}</div>}
      </div>
      {children}
    </section>
  );
}
