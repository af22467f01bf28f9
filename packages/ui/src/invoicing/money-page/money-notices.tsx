import { Notice } from '@orvane/ui-kit';
import { formatRupees } from '../../words/money-text.ts';
import type { MoneyFormProps } from './money-form.ts';

type MoneyNoticesProps = Pick<MoneyFormProps, 'money' | 'problem' | 'cancelling'> & {
  /** While the discount waits for a decision. */
  pending: string;
  /** Before the amount by which a refused discount raised the balance. */
  refused: string;
};

/** What the desk must know before it takes or gives money. */
export function MoneyNotices({ money, problem, cancelling, pending, refused }: MoneyNoticesProps) {
  const { cancelled, isPending, isRefused, risePaise } = money;
  return (
    <>
      {cancelled && <Notice tone="problem">This invoice is cancelled. Nothing more is owed on it.</Notice>}
      {isPending && <Notice tone="problem">{pending}</Notice>}
      {isRefused && <Notice tone="problem">{`${refused} ${formatRupees(risePaise)}.`}</Notice>}
      {problem && <Notice tone="problem">{problem}</Notice>}
      {cancelling && (
        <p role="status" className="text-small text-muted">
          Cancelling…
        </p>
      )}
    </>
  );
}
