import type { ReactNode } from 'react';

/**
 * The buttons at the end of a dialog or small form. The main button is always the rightmost. Place it first to let Tab reach it
 * from the last field, or second after a Cancel button that has the focus.
 */
export const FormFoot = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-row-reverse flex-wrap items-center gap-2 *:data-main:order-first">{children}</div>
);
