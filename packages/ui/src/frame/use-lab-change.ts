import type { Bridge } from '@orvane/requests';
import { useState } from 'react';
import { labChangeProblemOf } from './frame-words.ts';

/** Changes the lab that the user works at. `problem` is the message if the last attempt failed. */
export function useLabChange(api: Pick<Bridge, 'pickLab'>, onLabPicked: () => Promise<unknown>) {
  const [problem, setProblem] = useState<string | null>(null);
  /**
   * Resolves to true if the lab was changed. `onChanged` is called before the session reloads, because reloading can close the
   * open page.
   */
  async function changeLab(labId: string, onChanged: () => void): Promise<boolean> {
    setProblem(null);
    try {
      await api.pickLab(labId);
    } catch (error) {
      setProblem(labChangeProblemOf(error));
      onLabPicked().catch(() => {});
      return false;
    }
    onChanged();
    // The user has switched to the other lab, even if reloading the session fails.
    await onLabPicked().catch(() => {});
    return true;
  }
  return { problem, changeLab };
}
