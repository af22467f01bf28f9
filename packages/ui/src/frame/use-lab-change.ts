import type { Bridge } from '@orvane/requests';
import { useState } from 'react';
import { pickProblemOf } from './frame-words.ts';

/** Lets the person act for another lab. Answers whether they do now, and keeps why not until the next try. */
export function useLabChange(api: Pick<Bridge, 'pickLab'>, onLabPicked: () => Promise<unknown>) {
  const [problem, setProblem] = useState<string | null>(null);
  /** `onChanged` runs before the session is read again, which may take screens away. */
  async function changeLab(labId: string, onChanged: () => void): Promise<boolean> {
    setProblem(null);
    try {
      await api.pickLab(labId);
    } catch (error) {
      setProblem(pickProblemOf(error));
      onLabPicked().catch(() => {});
      return false;
    }
    onChanged();
    // The lab is another one now, whether or not the session could be read again.
    await onLabPicked().catch(() => {});
    return true;
  }
  return { problem, changeLab };
}
