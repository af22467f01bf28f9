/** Reports whether a form contains unsaved text. `isSending` is true if all of it is being saved at the moment. */
export type ReportDraft = (hasDraft: boolean, isSending?: boolean) => void;

/** For each callback (the key), the forms that reported unsaved text to it, and whether each form is being saved. */
const holders = new WeakMap<ReportDraft, Map<object, boolean>>();

/**
 * Reports whether any of several forms contains unsaved text. The forms share one `report` function, so their states are combined
 * before it is called. `form` identifies the form; pass the same object each time.
 */
export function reportTyping(report: ReportDraft, form: object, holdsTyping: boolean, isSending = false): void {
  const forms = holders.get(report) ?? new Map<object, boolean>();
  holders.set(report, forms);
  if (holdsTyping) forms.set(form, isSending);
  else forms.delete(form);
  if (forms.size > 0 && [...forms.values()].every(Boolean)) report(true, true);
  else report(forms.size > 0);
}
