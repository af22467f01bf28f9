import type { ClientStatement } from '@orvane/contracts';
import { REASON_MAX } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { FormDialog, Notice, SelectField, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import { useAnswer } from '../../reading/use-answer.ts';
import { useChange } from '../../records/use-change.ts';
import { useMakeOnce } from '../../records/use-make-once.ts';
import { codeOf } from '../../words/refusal.ts';
import { CLIENT_PROBLEMS } from './client-text.ts';

type IssueFormProps = {
  api: Pick<Bridge, 'clientStatements' | 'issueClientStatement'>;
  client: { clientId: string; name: string };
  /** The months to choose from, as returned by `monthsUpTo`. The current month is first. */
  months: readonly { value: string; label: string }[];
  onDone: (statement: ClientStatement) => void;
  onClose: () => void;
  onFailure: (error: unknown) => void;
};

/** Issues a client's statement for a month. Issuing it again needs a reason. */
export function IssueForm({ api, client, months, onDone, onClose, onFailure }: IssueFormProps) {
  const { clientId, name } = client;
  const [month, setMonth] = useState(months[1]?.value ?? '');
  const [reason, setReason] = useState('');
  // Until the list of statements is loaded, only the server knows whether this month's statement was already issued. If it was,
  // the server refuses to issue it again unless the user gives a reason.
  const { answer: issued } = useAnswer('statements', () => api.clientStatements(clientId));
  const issueOnce = useMakeOnce(issued);
  const [refused, setRefused] = useState<readonly string[]>([]);
  const isAgain = refused.includes(month) || issued?.some(statement => statement.month === month) === true;

  const { run, busy, problem, setProblem } = useChange(error => {
    if (codeOf(error) === 'REASON_REQUIRED') setRefused(known => [...known, month]);
    onFailure(error);
  }, CLIENT_PROBLEMS);

  const issue = () =>
    run(async () => {
      const given = reason.trim();
      if (isAgain && given === '') return setProblem(CLIENT_PROBLEMS.REASON_REQUIRED ?? null);
      // The reason for issuing a statement again is sent only if the chosen month already has a statement. If not, the hidden
      // field may still contain the reason for another month.
      const sent = isAgain ? given : null;
      const statement = await issueOnce({
        list: () => api.clientStatements(clientId),
        isSent: one => one.month === month && one.reason === sent,
        make: () => api.issueClientStatement(clientId, month, sent),
      });
      onDone(statement);
    });

  const idleLabel = isAgain ? 'Issue again' : 'Issue statement';
  return (
    <FormDialog
      open
      title={`Issue a statement to ${name}`}
      confirmLabel={busy ? 'Issuing…' : idleLabel}
      onConfirm={issue}
      onCancel={onClose}
      busy={busy}
      problem={problem}
    >
      <SelectField label="Statement month" value={month} options={months} onChange={setMonth} />
      {isAgain && (
        <>
          <Notice>
            A statement was already issued for this month. Issuing it again gives a new number; the one sent stays as it was.
          </Notice>
          <div className="grid gap-1.5">
            <TextField
              label="Reason for issuing again"
              value={reason}
              maxLength={REASON_MAX}
              onChange={event => setReason(event.target.value)}
            />
            <p className="text-small text-muted">Printed on the client’s statement</p>
          </div>
        </>
      )}
    </FormDialog>
  );
}
