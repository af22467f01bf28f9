/*
 * Builds the columns of the computers table, with the invoice code column added only on request.
 * Columns that draw pills or markup also give a plain `text`, and sorting uses a separate value,
 * so the look of a cell can change without affecting either. State and version are derived by
 * shared functions, which keeps a cell and its text in step.
 */
import type { LabComputer } from '@orvane/contracts';
import { Pill, type TableColumn } from '@orvane/ui-kit';
import { dateText, shortDateText } from '../../words/date-texts.ts';
import { NO_CODE, nameOf, needsUpdate } from './lab-computers.ts';

const CODE_HINT =
  'Invoice numbers from this computer start with this code, for example R1-081126-1432-007. Without a code, this computer can’t make invoices.';

/**
 * The order matters: a computer that was blocked and later retired has both dates and counts as
 * “Retired”.
 */
function describeState({ retiredAt, blockedAt }: LabComputer) {
  if (retiredAt) return { word: 'Retired', tone: 'neutral', text: `Retired on ${dateText(retiredAt)}` } as const;
  if (blockedAt !== null) return { word: 'Blocked', tone: 'late', text: `Blocked since ${dateText(blockedAt)}` } as const;
  return { word: 'In use', tone: 'ok', text: 'In use' } as const;
}

export function labComputerColumns(
  withCode: boolean,
  timeZone: string,
  minimum: string | null | undefined,
): TableColumn<LabComputer>[] {
  const columns: TableColumn<LabComputer>[] = [
    {
      key: 'computer',
      header: 'Computer',
      cell: computer => <b>{nameOf(computer)}</b>,
      text: nameOf,
      sortValue: nameOf,
    },
    {
      key: 'state',
      header: 'State',
      cell: computer => {
        const { word, tone } = describeState(computer);
        // Only a blocked computer shows a date in its pill. For the others this is false, which
        // React draws as nothing.
        const since = word === 'Blocked' && computer.blockedAt !== null && ` · ${shortDateText(computer.blockedAt, timeZone)}`;
        return (
          <Pill tone={tone}>
            {word}
            {since}
          </Pill>
        );
      },
      text: computer => describeState(computer).text,
      // Sorts by the word alone, so the states group alphabetically: Blocked, In use, Retired. The
      // dates in `text` play no part.
      sortValue: computer => describeState(computer).word,
    },
    {
      key: 'version',
      header: 'App version',
      cell: computer => (
        <span className="inline-flex flex-wrap items-center gap-x-2">
          {computer.appVersion ? <span className="font-mono">{computer.appVersion}</span> : '—'}
          {needsUpdate(computer, minimum) && <Pill tone="late">Update needed</Pill>}
        </span>
      ),
      text: computer => `${computer.appVersion || '—'}${needsUpdate(computer, minimum) ? ' · Update needed' : ''}`,
      sortValue: ({ appVersion }) => appVersion ?? '',
      priority: 2,
    },
    {
      key: 'added',
      header: 'Added',
      cell: ({ createdAt }) => dateText(createdAt),
      // Sorts by the raw value, because the formatted date wouldn't sort in order of time.
      sortValue: ({ createdAt }) => createdAt,
      priority: 2,
    },
  ];
  if (!withCode) return columns;
  return [
    ...columns,
    {
      key: 'code',
      header: 'Invoice code',
      hint: CODE_HINT,
      cell: ({ invoiceCode }) =>
        invoiceCode === null ? <Pill tone="soon">No invoice code</Pill> : <b className="font-mono">{invoiceCode}</b>,
      // Null means that the computer has no code and gets the `NO_CODE` text. Undefined means that
      // the server sent no such field, so no claim is made about it.
      text: ({ invoiceCode }) => (invoiceCode === null ? NO_CODE : (invoiceCode ?? '')),
      sortValue: ({ invoiceCode }) => invoiceCode ?? '',
    },
  ];
}
