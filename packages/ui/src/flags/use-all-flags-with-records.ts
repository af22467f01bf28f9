import type { Flag } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import type { ShellLink } from '../menu/shell-link.ts';
import { useAnswer } from '../reading/use-answer.ts';
import { useReloadCounter } from '../reading/use-reload-counter.ts';
import { useReportReadProblem } from '../reading/use-report-read-problem.ts';
import { problemOf } from '../words/desk-problems.ts';

/** Loads all flags that the user may see, with the flagged records. Reloads after each sync. */
export function useAllFlagsWithRecords(
  api: Pick<Bridge, 'listFlags' | 'flagRecords'>,
  shell: Pick<ShellLink, 'onSynced' | 'reportReadProblem'>,
) {
  async function readFlags() {
    // If the records can't be loaded, the flags are shown without them.
    const [flags, records] = await Promise.all([api.listFlags(), api.flagRecords().catch(() => ({}))]);
    return { flags, records };
  }
  const { round } = useReloadCounter(shell);
  const reading = useAnswer('flags', readFlags, round);
  useReportReadProblem(shell, reading);
  return {
    read: reading.answer,
    problem: reading.refusal === null ? null : problemOf(reading.refusal),
    readAgain: reading.readAgain,
    /** Shows a flag as settled, that is, dealt with, before the flags are loaded again. */
    settled(flag: Flag) {
      reading.amend(read => ({ ...read, flags: read.flags.map(one => (one.id === flag.id ? flag : one)) }));
    },
  };
}
