import { useEffect, useState } from 'react';
import { type ReportDraft, reportTyping } from '../saving/unsaved-typing.ts';

/** Tells the leave guard, where there is one, whether this form holds unsaved typing, and that it holds none once it closes. */
export function useDraft(onDraft: ReportDraft | undefined, hasDraft: boolean): void {
  const [form] = useState(() => ({}));
  useEffect(() => {
    if (onDraft) reportTyping(onDraft, form, hasDraft);
  }, [onDraft, form, hasDraft]);
  useEffect(() => {
    if (onDraft) return () => reportTyping(onDraft, form, false);
  }, [onDraft, form]);
}
