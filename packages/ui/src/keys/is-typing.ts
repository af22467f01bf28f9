import { TEXT_BOX_SELECTOR } from './single-letter-shortcut-of.ts';

/**
 * Whether the focus is in a text box or an open menu. Parts that load later must not take the focus from there. Otherwise the next
 * letters would act as shortcut keys, or the menu would close.
 */
export const isTypingOrInMenu = (): boolean => document.activeElement?.closest(`${TEXT_BOX_SELECTOR}, [popover]`) != null;
