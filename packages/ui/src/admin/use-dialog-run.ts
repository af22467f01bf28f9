import { isCutOff } from '../records/office-problems.ts';
import { useChange } from '../records/use-change.ts';
import type { RefusalWords } from '../words/refusal.ts';

/** The one request of a dialog that adds something. Without the server the dialog closes, and the screen says why. */
export const useDialogRun = (onFailure: (error: unknown) => void, onClose: () => void, specific: RefusalWords = {}) =>
  useChange(error => {
    onFailure(error);
    if (isCutOff(error)) onClose();
  }, specific);
