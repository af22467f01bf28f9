import { useCallback, useState } from 'react';
import type { ReportDraft } from '../../access/unsaved-typing.ts';
import { useLeaveGuard } from '../../access/use-leave-guard.tsx';
import type { useOpenRecord } from './use-open-record.ts';

type OpenRecord = Pick<ReturnType<typeof useOpenRecord>, 'hasTyping' | 'onTyping'>;

/**
 * The leave guard of a list whose open record has a form: typing there is unsaved, and keeps its record open until it is given
 * up. The form begins anew with each `formRound`, since a step such as a dialog may leave its record open.
 */
export function useRecordGuard(shell: { reportDraft: ReportDraft }, { hasTyping, onTyping }: OpenRecord) {
  const { onDraft, guard: askFirst, dialog } = useLeaveGuard(shell);
  const onRecordDraft = useCallback(
    (typing: boolean) => {
      onTyping(typing);
      onDraft(typing);
    },
    [onTyping, onDraft],
  );

  const [formRound, setFormRound] = useState(0);
  const guard = (go: () => void) =>
    askFirst(() => {
      if (hasTyping) {
        onTyping(false);
        setFormRound(round => round + 1);
      }
      go();
    });
  return { guard, formRound, onDraft, onRecordDraft, dialog };
}
