import { useLayoutEffect, useRef, useState } from 'react';
import { type ReportDraft, reportTyping } from './unsaved-typing.ts';

/**
 * Reports unsaved text, so that the user is asked before leaving the form. While `busy`, only text typed since the save started
 * counts.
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
  // Checks after every render whether the user has typed more during the save. During the render itself, `isTypedOn` doesn't know
  // the newest text yet.
  useLayoutEffect(() => {
    if (!busy) isTypedOnSent.current = isTypedOn;
    const sends = busy && !isTypedOnSent.current();
    // Calling `setSending` with the same value could still render the form once more.
    if (sends !== isSending) setSending(sends);
  });
  // A layout effect runs before the next click or key press. With a normal effect, the user could still get a warning about text
  // that is already being saved.
  useLayoutEffect(() => {
    if (onDraft) reportTyping(onDraft, form, hasDraft, isSending);
  }, [onDraft, form, hasDraft, isSending]);
  useLayoutEffect(() => {
    if (onDraft) return () => reportTyping(onDraft, form, false);
  }, [onDraft, form]);
}
