import { Notice } from '@orvane/ui-kit';
import { formatRupees } from '../../words/money-text.ts';
import type { MoneyFormProps } from './money-form.ts';

type MoneyNoticesProps = Pick<MoneyFormProps, 'money' | 'problem' | 'cancelling'> & {
  /** The text shown while the discount waits for approval. */
  pending: string;
  /**
   * The start of the notice about a refused discount, such as "The discount was refused, so the balance rose by". The amount is
   * added at the end.
   */
  refused: string;
};

/**
 * Notices to read before taking or refunding money: a cancelled invoice, a discount that waits for approval or was refused, or an
 * error.
 */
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
