import { Notice } from '@orvane/ui-kit';
import type { OpenInvoice } from './open-invoice.ts';

/**
 * The messages at the top of an open invoice: what was done last, what was refused, and which unsaved changes would be lost by
 * leaving.
 */
export function WorkMessages({ invoice: { work, stopped } }: { invoice: OpenInvoice }) {
  return (
    <>
      {work.message && (
        <p role="status" className="font-semibold">
          {work.message}
        </p>
      )}
      {work.problem && <Notice tone="problem">{work.problem}</Notice>}
      {stopped}
    </>
  );
}
