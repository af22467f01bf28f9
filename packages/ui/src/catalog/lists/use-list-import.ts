import type { Bridge, TableFile } from '@orvane/requests';
import { type ReactNode, useState } from 'react';
import { useNewestRequest } from '../../reading/use-newest-request.ts';
import { problemText } from '../../records/office-problems.ts';
import { useAttempt } from '../../saving/use-attempt.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { FILE_PROBLEMS } from '../catalog-problems.ts';
import type { FileProblem, ReadList } from './price-list.ts';

export type ListColumn = {
  label: string;
  /** A shorter label for the column's header, used where the full one doesn't fit. */
  short?: string;
  width?: string;
  end?: boolean;
};

/** What one row of the imported file would change. */
export type ImportLine = {
  key: string;
  cells: readonly ReactNode[];
  state: 'changes' | 'unchanged' | 'refused';
  why: string | null;
};

export type ListAnswer = { lines: readonly ImportLine[]; changes: number };

/** A list, such as the price list, that can be imported from a spreadsheet file. */
export type ImportedList<Row> = {
  /** The name of the list, such as "Price list". */
  title: string;
  columns: readonly ListColumn[];
  /** Explains to the user what the import changes, and what it leaves as it is. */
  note: string;
  /** The text on the button that saves the import, such as "Set 2 prices". */
  applyLabel: (changes: number) => string;
  read: (rows: string[][]) => ReadList<Row>;
  preview: (rows: Row[]) => Promise<ListAnswer>;
  apply: (rows: Row[]) => Promise<ListAnswer>;
  doneText: (changes: number) => string;
};

type Import<Row> = {
  fileName: string;
  rows: Row[];
  fileProblems: readonly FileProblem[];
  answer: ListAnswer;
  busy: boolean;
  problem: string | null;
  done: string | null;
};

const NOTHING: ListAnswer = { lines: [], changes: 0 };

const CHANGED = 'Someone changed the lab’s list, so nothing is saved yet.';

/** The texts of all lines, to find out whether two previews show the same. Cells that aren't plain text are ignored. */
const wordsOf = ({ lines }: ListAnswer) =>
  JSON.stringify(lines.map(({ cells, state, why }) => [state, why, ...cells.filter(cell => typeof cell === 'string')]));

type Options<Row> = {
  api: Pick<Bridge, 'openTableFile' | 'saveTableFile'>;
  list: ImportedList<Row>;
  problems: RefusalWords;
  /**
   * Shows an error message on the page: a file couldn't be read or saved, or the user closed the import and it failed afterwards.
   * Null removes the message.
   */
  onProblem: (words: string | null) => void;
  onApplied: () => void;
  onFailure?: (error: unknown) => void;
};

/**
 * Imports a list from a file: first it previews the changes, then it saves them. If the import is closed during the save, only a
 * failure is still reported.
 */
export function useListImport<Row>({ api, list, problems, onProblem, onApplied, onFailure }: Options<Row>) {
  const [open, setOpen] = useState<Import<Row> | null>(null);
  const begin = useNewestRequest();
  const { run: runChoice } = useAttempt({}, null);
  const isRefused = typeof open?.problem === 'string';
  // A user who has closed the import during a slow save can open other records without waiting again.
  const { run: runApply } = useAttempt({}, { isRefused, belongsTo: open ? 'record' : 'screen' });

  /** `onMissed` is called with the error message if the import was closed before the request failed. */
  async function ask(
    one: Import<Row>,
    work: (rows: Row[]) => Promise<ListAnswer>,
    onMissed?: (problem: string) => void,
  ): Promise<ListAnswer | null> {
    const isNewest = begin();
    setOpen({ ...one, busy: true, problem: null });
    try {
      const answer = await work(one.rows);
      if (!isNewest()) return null;
      setOpen({ ...one, answer, busy: false, problem: null });
      return answer;
    } catch (error) {
      onFailure?.(error);
      const problem = problemText(error, problems);
      if (isNewest()) setOpen({ ...one, busy: false, problem });
      else onMissed?.(problem);
      return null;
    }
  }

  async function chooseFile() {
    try {
      const file = await api.openTableFile();
      if (!file) return;
      const read = list.read(file.rows);
      if ('missing' in read) {
        const columns = read.missing.join(' or ');
        return onProblem(
          `${file.name} has no ${columns} column. Save the ${list.title.toLowerCase()} from here to see the columns it needs.`,
        );
      }
      onProblem(null);
      const { rows, problems: fileProblems } = read;
      const one = { fileName: file.name, rows, fileProblems, answer: NOTHING, busy: false, problem: null, done: null };
      // The server refuses an empty list, so a file without valid rows isn't sent.
      ask(one, rows.length === 0 ? async () => NOTHING : list.preview);
    } catch (error) {
      onProblem(problemText(error, { ...FILE_PROBLEMS, ...problems }));
    }
  }

  async function apply() {
    if (!open || open.busy || open.done) return;
    let isAsShown = true;
    const reportMissed = (problem: string) => onProblem(`${open.fileName}: ${problem}`);
    const saveIfAsShown = async (rows: Row[]) => {
      // The user has agreed only to the changes shown. If someone else has changed the list since, nothing is saved.
      const now = await list.preview(rows);
      isAsShown = wordsOf(now) === wordsOf(open.answer);
      if (!isAsShown) return now;
      const applied = await list.apply(rows);
      // The screen's data must be reloaded even if the user has closed the import's preview during the save.
      onApplied();
      return applied;
    };
    const answer = await ask(open, saveIfAsShown, reportMissed);
    if (answer) {
      const result = isAsShown
        ? { done: list.doneText(answer.changes) }
        : { problem: `${CHANGED} Check the rows, then try again.` };
      setOpen(now => now && { ...now, ...result });
    } else if (!isAsShown) reportMissed(`${CHANGED} Import the file again.`);
  }

  async function save(readList: () => Promise<TableFile>) {
    try {
      const { saved } = await api.saveTableFile(await readList());
      if (saved) onProblem(null);
    } catch (error) {
      onProblem(problemText(error, problems));
    }
  }

  return {
    /**
     * Saves the list as a spreadsheet file. `readList` must read it from the server again. Someone may change the file and import
     * it, and an old price in it would then replace a newer one.
     */
    save,
    list,
    open,
    choose: () => runChoice(chooseFile),
    apply: () => runApply(apply),
    close() {
      begin();
      setOpen(null);
    },
  };
}

export type ListImporting = Pick<ReturnType<typeof useListImport>, 'open' | 'apply' | 'close'> & {
  list: Omit<ImportedList<never>, 'read' | 'preview' | 'apply'>;
};
