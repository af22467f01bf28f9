import { problemOf } from '../../words/desk-problems.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { ENTRY_PROBLEMS } from '../entry-problems.ts';
import type { SaveState, SaveStatus } from './use-autosave.ts';

const WORDS: Readonly<Record<Exclude<SaveStatus, 'failed'>, string>> = {
  idle: '',
  waiting: 'Not saved yet',
  saving: 'Saving…',
  saved: 'Saved',
  stopped: 'Another computer changed this test first. What is typed here is not saved.',
};

/** The message for a refused request while results are entered. */
export const entryProblem = (error: unknown, words: RefusalWords = ENTRY_PROBLEMS): string => problemOf(error, words);

/** The text that says whether a test's values are saved. */
export const saveWords = ({ status, problem }: SaveState): string =>
  status === 'failed' ? entryProblem(new Error(problem ?? '')) : WORDS[status];

/** Whether saving has stopped until the user changes something or reloads the test. */
export const isSavingHeldUp = ({ status }: SaveState): boolean => status === 'failed' || status === 'stopped';
