/*
 * Renders a titled explanation with an optional link button below it.
 */
import { Button } from '@orvane/ui-kit';
import type { ReactNode } from 'react';

type ReportNoteProps = { title: string; children: ReactNode; link?: { label: string; open: () => void } | undefined };

/** A short explanation in the column next to a report. */
export function ReportNote({ title, children, link }: ReportNoteProps) {
  // Plain text gets its own paragraph and style. Other content is placed as it is, because it may
  // bring block elements that a paragraph can't contain.
  return (
    <section aria-label={title}>
      <h3 className="mb-1 text-small font-semibold">{title}</h3>
      {typeof children === 'string' ? <p className="text-small text-muted">{children}</p> : children}
      {link && (
        <Button variant="text" size="xs" className="-ml-1" onClick={link.open}>
          {link.label} ›
        </Button>
      )}
    </section>
  );
}
