import { noteOpeningFailed, useIgnorePressesWhile } from '@orvane/ui-kit';
import { useEffect } from 'react';

/** Ignores keys while values are being loaded, because they are meant for these values. */
export function useIgnoreKeysWhileOpening(isOpening: boolean): void {
  useIgnorePressesWhile(isOpening);
  // Runs after the layout effect that can move the focus to a value. If the focus is still in the search box, `noteOpeningFailed`
  // reports that the record didn't get the focus.
  useEffect(() => {
    if (!isOpening) noteOpeningFailed();
  }, [isOpening]);
}
