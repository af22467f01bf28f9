import { noteOpeningFailed, useIgnorePressesWhile } from '@orvane/ui-kit';
import { useEffect } from 'react';

/** Ignores keys while values are being loaded, because they are meant for these values. */
export function useIgnoreKeysWhileOpening(isOpening: boolean): void {
  useIgnorePressesWhile(isOpening);
  // This effect runs after the layout effect that can move the focus to a value. If the focus has moved, `noteOpeningFailed` does
  // nothing.
  useEffect(() => {
    if (!isOpening) noteOpeningFailed();
  }, [isOpening]);
}
