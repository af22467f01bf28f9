/** Reports whether a form contains unsaved text. Text that is being saved still counts as unsaved. */
export type ReportDraft = (hasDraft: boolean) => void;

/** For each callback (the key), the forms that reported unsaved text to it. */
const holders = new WeakMap<ReportDraft, Set<object>>();

/**
 * Reports whether any of several forms contains unsaved text. The forms share one `report` function, so their states are combined
 * before it is called. `form` identifies the form; pass the same object each time.
 */
export function reportTyping(report: ReportDraft, form: object, holdsTyping: boolean): void {
  const forms = holders.get(report) ?? new Set<object>();
  holders.set(report, forms);
  if (holdsTyping) forms.add(form);
  else forms.delete(form);
  report(forms.size > 0);
}
