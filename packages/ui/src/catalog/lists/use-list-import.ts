import type { Bridge, TableFile } from '@orvane/requests';
import { type ReactNode, useState } from 'react';
import { useNewest } from '../../reading/use-newest.ts';
import { problemText } from '../../records/office-problems.ts';
import { useSingleRun } from '../../saving/use-single-run.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { FILE_PROBLEMS } from '../catalog-problems.ts';
import type { FileProblem, ReadList } from './price-list.ts';

export type ListColumn = {
  label: string;
  /** On its heading, where the whole label has no room. */
  short?: string;
  width?: string;
  end?: boolean;
};

/** What one row of a file does. */
export type ImportLine = {
  /** Unique in the list. */
  key: string;
  /** One for each of the list's columns. */
  cells: readonly ReactNode[];
  state: 'changes' | 'unchanged' | 'refused';
  why: string | null;
};

export type ListAnswer = { lines: readonly ImportLine[]; changes: number };

/** A list that a spreadsheet can bring back. */
export type ImportedList<Row> = {
  /** As in "Price list". */
  title: string;
  columns: readonly ListColumn[];
  /** What importing does, and what not. */
  note: string;
  /** On the step that saves, as in "Set 2 prices". */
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

const CHANGED =
  'The lab’s list was changed since this was compared with it, so nothing is saved yet. See what the file does now.';

/** What the lines say that is words. */
const wordsOf = ({ lines }: ListAnswer) =>
  JSON.stringify(lines.map(({ cells, state, why }) => [state, why, ...cells.filter(cell => typeof cell === 'string')]));

type Options<Row> = {
  api: Pick<Bridge, 'openTableFile' | 'saveTableFile'>;
  list: ImportedList<Row>;
  problems: RefusalWords;
  /** Words about a file that did not open as a list, or was not saved; null once one was. */
  onProblem: (words: string | null) => void;
  onApplied: () => void;
  onFailure?: (error: unknown) => void;
};

/** The file that is being brought back: first what it would do, then that. An answer after its import was closed is dropped. */
export function useListImport<Row>({ api, list, problems, onProblem, onApplied, onFailure }: Options<Row>) {
  const [open, setOpen] = useState<Import<Row> | null>(null);
  const begin = useNewest();
  const { run } = useSingleRun();

  async function ask(one: Import<Row>, work: (rows: Row[]) => Promise<ListAnswer>): Promise<ListAnswer | null> {
    const isNewest = begin();
    setOpen({ ...one, busy: true, problem: null });
    try {
      const answer = await work(one.rows);
      if (!isNewest()) return null;
      setOpen({ ...one, answer, busy: false, problem: null });
      return answer;
    } catch (error) {
      onFailure?.(error);
      if (isNewest()) setOpen({ ...one, busy: false, problem: problemText(error, problems) });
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
      // A request needs a row.
      ask(one, rows.length === 0 ? async () => NOTHING : list.preview);
    } catch (error) {
      onProblem(problemText(error, { ...FILE_PROBLEMS, ...problems }));
    }
  }

  async function apply() {
    if (!open || open.busy || open.done) return;
    let isAsShown = true;
    const answer = await ask(open, async rows => {
      // Nobody has agreed to undo what someone else has set since.
      const now = await list.preview(rows);
      isAsShown = wordsOf(now) === wordsOf(open.answer);
      if (!isAsShown) return now;
      const applied = await list.apply(rows);
      // Also when the view was closed meanwhile.
      onApplied();
      return applied;
    });
    if (answer)
      setOpen(now => now && { ...now, ...(isAsShown ? { done: list.doneText(answer.changes) } : { problem: CHANGED }) });
  }

  async function save(file: TableFile) {
    try {
      const { saved } = await api.saveTableFile(file);
      if (saved) onProblem(null);
    } catch (error) {
      onProblem(problemText(error, problems));
    }
  }

  return {
    /** The list as it is, for a spreadsheet. */
    save,
    list,
    open,
    choose: () => run(chooseFile),
    apply,
    close() {
      begin();
      setOpen(null);
    },
  };
}

export type ListImporting = Pick<ReturnType<typeof useListImport>, 'open' | 'apply' | 'close'> & {
  list: Omit<ImportedList<never>, 'read' | 'preview' | 'apply'>;
};
