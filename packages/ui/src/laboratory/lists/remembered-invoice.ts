// Which invoice each of the lab's lists had open, so that a look at another screen does not lose one's place. It lives as long
// as the window, and only for the person who opened it.
import type { WorklistView } from './worklist-views.ts';

const remembered = new Map<WorklistView, { patientInvoiceId: string; staffId: string }>();

export function remember(view: WorklistView, staffId: string, patientInvoiceId: string): void {
  remembered.set(view, { patientInvoiceId, staffId });
}

export function rememberedFor(view: WorklistView, staffId: string): string | null {
  const entry = remembered.get(view);
  if (entry && entry.staffId !== staffId) remembered.clear();
  return remembered.get(view)?.patientInvoiceId ?? null;
}
