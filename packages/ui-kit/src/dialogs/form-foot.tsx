import type { ReactNode } from 'react';

/**
 * The buttons at the end of a dialog or small form. The main button is drawn at the right, whatever the order of the children.
 * Tab reaches the buttons in the order of the children.
 */
export const FormFoot = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-row-reverse flex-wrap items-center gap-2 *:data-main:order-first">{children}</div>
);
