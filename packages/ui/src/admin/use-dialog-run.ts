import { isCutOff } from '../records/office-problems.ts';
import { useChange } from '../records/use-change.ts';
import type { RefusalWords } from '../words/refusal.ts';

/**
 * Runs the request of a dialog that adds something. If the server can't be reached or the online login has ended, the dialog
 * closes, and the screen behind it shows the error. Other errors appear in the dialog.
 */
export const useDialogRun = (onFailure: (error: unknown) => void, onClose: () => void, specific: RefusalWords = {}) =>
  useChange(error => {
    onFailure(error);
    if (isCutOff(error)) onClose();
  }, specific);
