/** `isSending`: all that is typed is being saved. */
export type ReportDraft = (hasDraft: boolean, isSending?: boolean) => void;

/** Of each form that holds typing, whether that is being saved. */
const holders = new WeakMap<ReportDraft, Map<object, boolean>>();

/**
 * Tells `report` whether any form that reports to it holds unsaved typing now. Several forms share one report, so one
 * that closes or saves must not speak for the others. `form` is any object of the form's own, the same on every call.
 */
export function reportTyping(report: ReportDraft, form: object, holdsTyping: boolean, isSending = false): void {
  const forms = holders.get(report) ?? new Map<object, boolean>();
  holders.set(report, forms);
  if (holdsTyping) forms.set(form, isSending);
  else forms.delete(form);
  if (forms.size > 0 && [...forms.values()].every(Boolean)) report(true, true);
  else report(forms.size > 0);
}
