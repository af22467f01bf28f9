import type { Bridge } from '@orvane/requests';
import type { ShellLink } from '../../menu/shell-link.ts';
import { SendDialog, type SendDialogProps } from '../../printing/send-dialog.tsx';
import { useAnswer } from '../../reading/use-answer.ts';
import { useReloadCounter } from '../../reading/use-reload-counter.ts';

type SendReportDialogProps = SendDialogProps & {
  api: Pick<Bridge, 'prepareReport'>;
  shell: Pick<ShellLink, 'onSynced'>;
  patientInvoiceId: string;
};

/**
 * Asks for the number to which a report is sent. While the question is open, the patient's number is read again after each sync, and
 * when the user comes back to the screen. It may have been corrected, and the old one may belong to somebody else. The invoice's line
 * can't be used for this: on the screen Patients, it isn't read again while the invoice is open.
 */
export function SendReportDialog({ api, shell, patientInvoiceId, phone, ...question }: SendReportDialogProps) {
  const { round, place } = useReloadCounter(shell);
  const { answer } = useAnswer(patientInvoiceId, () => api.prepareReport(patientInvoiceId), round);
  return (
    <div ref={place}>
      <SendDialog {...question} phone={answer ? answer.phone : phone} />
    </div>
  );
}
