import { useLayoutEffect, useState } from 'react';
import { type ReportDraft, reportTyping } from './unsaved-typing.ts';

/**
 * Reports unsaved text, so that the user is asked before leaving the form. Text that is being saved counts too, because the save
 * may be refused. If the user leaves, the program first waits for the save, and then asks about text that is still unsaved.
 */
export function useDraft(onDraft: ReportDraft | undefined, hasDraft: boolean): void {
  const [form] = useState(() => ({}));
  // A layout effect runs before the next click or key press. With a normal effect, the user could still get a warning about text
  // that was just saved.
  useLayoutEffect(() => {
    if (onDraft) reportTyping(onDraft, form, hasDraft);
  }, [onDraft, form, hasDraft]);
  useLayoutEffect(() => {
    if (onDraft) return () => reportTyping(onDraft, form, false);
  }, [onDraft, form]);
}
