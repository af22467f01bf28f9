export type ReportDraft = (hasDraft: boolean) => void;

const holders = new WeakMap<ReportDraft, Set<object>>();

/**
 * Tells `report` whether any form that reports to it holds unsaved typing now. Several forms share one report, so one
 * that closes or saves must not speak for the others. `form` is any object of the form's own, the same on every call.
 */
export function reportTyping(report: ReportDraft, form: object, holdsTyping: boolean): void {
  const forms = holders.get(report) ?? new Set();
  holders.set(report, forms);
  if (holdsTyping) forms.add(form);
  else forms.delete(form);
  report(forms.size > 0);
}
