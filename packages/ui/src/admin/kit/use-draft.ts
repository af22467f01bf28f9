import { useEffect, useState } from 'react';
import { type ReportDraft, reportTyping } from '../../access/unsaved-typing.ts';

/** Tells the leave guard whether this form holds unsaved typing, and that it holds none once it closes. */
export function useDraft(onDraft: ReportDraft, hasDraft: boolean): void {
  const [form] = useState(() => ({}));
  useEffect(() => reportTyping(onDraft, form, hasDraft), [onDraft, form, hasDraft]);
  useEffect(() => () => reportTyping(onDraft, form, false), [onDraft, form]);
}
