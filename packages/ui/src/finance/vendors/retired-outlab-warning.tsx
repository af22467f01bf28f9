import type { Bridge } from '@orvane/requests';
import { useAnswer } from '../../reading/use-answer.ts';
import { count } from '../../words/count.ts';

type StillSentThereProps = { api: Pick<Bridge, 'vendorTestCosts'>; outlabId: string };

/** Warns that tests are still sent by default to an outside lab that is retired. */
export function RetiredOutlabWarning({ api, outlabId }: StillSentThereProps) {
  const { answer } = useAnswer(outlabId, () => api.vendorTestCosts(outlabId));
  const sent = answer?.filter(({ isDefault }) => isDefault).length ?? 0;
  if (sent === 0) return null;
  return (
    <p role="status" className="rounded-sheet border border-late bg-late-tint p-3 font-semibold text-late">
      {count(sent, 'test still goes', 'tests still go')} here by default, though the outlab is retired.
    </p>
  );
}
