import { isIncompletePress } from '@orvane/ui-kit';
import { type RefObject, useContext, useEffect } from 'react';
import { GoOnContext } from '../../saving/use-leave-after-saves.ts';
import { type Leave, useLeaveWarning } from '../../saving/use-leave-warning.ts';

/**
 * Saves the typed results before the user leaves the result entry. `saveAll` saves each test, and returns sentences about what
 * couldn't be saved. If there are any, the user is warned before leaving.
 */
export function useSaveBeforeLeavingEntry(area: RefObject<HTMLElement | null>, saveAll: () => Promise<string[]>[]) {
  const { goOn } = useContext(GoOnContext);
  const { warning, forget, isSecondAttempt, leaveOrWarn } = useLeaveWarning();

  useEffect(() => {
    const forgetAfterKey = (event: KeyboardEvent) => {
      const { key, target } = event;
      // Most keys remove the warning about unsaved values. Esc doesn't, because a second Esc leaves without saving. Keys such as
      // Ctrl and Num Lock don't either, because they do nothing by themselves.
      if (key === 'Escape' || isIncompletePress(event)) return;
      // Keys pressed outside result entry don't remove the warning about unsaved values. The user may have chosen another invoice
      // in the list, and can choose it again to leave without saving.
      const isElsewhere = target !== document.body && target instanceof Node && !area.current?.contains(target);
      if (!isElsewhere) forget();
    };
    window.addEventListener('keydown', forgetAfterKey, true);
    return () => window.removeEventListener('keydown', forgetAfterKey, true);
  }, [area, forget]);

  async function saveAndLeave(go: () => void, trigger: string, isSecond = isSecondAttempt(trigger)): Promise<boolean> {
    const unsaved = (await Promise.all(saveAll())).flat();
    const hint = `${trigger === 'Escape' ? 'Press Esc again' : 'Choose that invoice again'} to leave without it.`;
    return leaveOrWarn({ go, unsaved, trigger, hint }, isSecond);
  }

  /** For the list or page around the result entry, which has already waited for running saves. */
  const leaveFromOutside: Leave = (go, nextId = 'Escape') => saveAndLeave(go, nextId);
  return {
    warning: warning?.text,
    leaveFromOutside,
    leave: (go: () => void) => goOn({ go, goOrWarn: go => saveAndLeave(go, 'Escape') }),
    /**
     * Leaves result entry after the last test was submitted. If values are unsaved, this always shows a warning instead of leaving.
     * Only the user may decide to leave without saving.
     */
    leaveByItself: (go: () => void) => goOn({ go, goOrWarn: go => saveAndLeave(go, 'Escape', false) }),
  };
}
