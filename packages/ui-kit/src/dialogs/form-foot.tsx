import type { ReactNode } from 'react';

/** The foot of what people type into. Drawn from its end: Tab leads from the last field to what confirms, though that stands last. */
export const FormFoot = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-row-reverse flex-wrap items-center gap-2">{children}</div>
);
