import { useCallback, useState } from 'react';
import type { ReportDraft } from '../../access/unsaved-typing.ts';
import { useLeaveGuard } from '../../access/use-leave-guard.tsx';
import type { useOpenRecord } from './use-open-record.ts';

type OpenRecord = Pick<ReturnType<typeof useOpenRecord>, 'hasTyping' | 'onTyping'>;

/** The leave guard of a list whose open record has a form: typing there is unsaved, and keeps its record open. */
export function useRecordGuard(shell: { reportDraft: ReportDraft }, { onTyping }: Pick<OpenRecord, 'onTyping'>) {
  const { onDraft, ...leaving } = useLeaveGuard(shell);
  const onRecordDraft = useCallback(
    (hasTyping: boolean) => {
      onTyping(hasTyping);
      onDraft(hasTyping);
    },
    [onTyping, onDraft],
  );
  return { onDraft, onRecordDraft, ...leaving };
}

/** The same where a step may leave the record open: the form begins anew with each `formRound`, without the typing given up. */
export function useRecordSteps(shell: { reportDraft: ReportDraft }, { hasTyping, onTyping }: OpenRecord) {
  const { guard, ...drafts } = useRecordGuard(shell, { onTyping });
  const [formRound, setFormRound] = useState(0);
  const step = (go: () => void) =>
    guard(() => {
      if (hasTyping) {
        onTyping(false);
        setFormRound(round => round + 1);
      }
      go();
    });
  return { step, formRound, ...drafts };
}
