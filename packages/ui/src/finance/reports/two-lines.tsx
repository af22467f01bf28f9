import type { ReactNode } from 'react';

/** A table cell with a second, less prominent line. */
export const TwoLines = ({ children, under }: { children: ReactNode; under?: ReactNode }) => (
  <>
    <span className="line-clamp-2 wrap-anywhere whitespace-normal">{children}</span>
    {under && <span className="line-clamp-2 text-small font-normal wrap-anywhere whitespace-normal text-muted">{under}</span>}
  </>
);
