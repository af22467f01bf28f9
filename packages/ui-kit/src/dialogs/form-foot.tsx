import type { ReactNode } from 'react';

/**
 * The answers of a dialog or of a small form. Its main button stands at the right end wherever it is written: first, Tab leads to it
 * from the last field; after a Cancel that takes the focus, from there.
 */
export const FormFoot = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-row-reverse flex-wrap items-center gap-2 *:data-main:order-first">{children}</div>
);
