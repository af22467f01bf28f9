import { isCutOff } from '../records/office-problems.ts';
import { useChange } from '../records/use-change.ts';
import type { RefusalWords } from '../words/refusal.ts';

/**
 * Runs the request of a dialog that adds something. If the server can't be reached, the dialog closes and the screen shows why.
 */
export const useDialogRun = (onFailure: (error: unknown) => void, onClose: () => void, specific: RefusalWords = {}) =>
  useChange(error => {
    onFailure(error);
    if (isCutOff(error)) onClose();
  }, specific);
