import { useLayoutEffect, useRef, useState } from 'react';
import { type ReportDraft, reportTyping } from '../saving/unsaved-typing.ts';

/**
 * Tells the leave guard, where there is one, whether this form holds unsaved typing, and that it holds none once it closes. While
 * it is `busy` saving, nothing is asked about that, unless `isTypedOn` says that more was typed than on the form as it was sent.
 */
export function useDraft(
  onDraft: ReportDraft | undefined,
  hasDraft: boolean,
  busy = false,
  isTypedOn: () => boolean = () => false,
): void {
  const [form] = useState(() => ({}));
  const isTypedOnSent = useRef(isTypedOn);
  const [isSending, setSending] = useState(false);
  // Asked once the form is drawn: it knows only then what was typed last.
  useLayoutEffect(() => {
    if (!busy) isTypedOnSent.current = isTypedOn;
    const sends = busy && !isTypedOnSent.current();
    // Even for the same value, it would run the form once more after each drawing.
    if (sends !== isSending) setSending(sends);
  });
  // Known before the next press: it would else ask about what is being saved.
  useLayoutEffect(() => {
    if (onDraft) reportTyping(onDraft, form, hasDraft, isSending);
  }, [onDraft, form, hasDraft, isSending]);
  useLayoutEffect(() => {
    if (onDraft) return () => reportTyping(onDraft, form, false);
  }, [onDraft, form]);
}
