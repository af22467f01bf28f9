import type { SessionManager } from '@orvane/application';
import type { Desktop } from '../shell/index.ts';
import { getErrorName, type Log } from './log.ts';

const PICTURE = {
  label: 'PNG or JPEG picture',
  // Some cameras write file extensions in capitals, and some file dialogs are case-sensitive.
  extensions: ['png', 'jpg', 'jpeg', 'PNG', 'JPG', 'JPEG'],
};

/**
 * Lets a logged-in user choose a picture after a click on any file input in the window. The dialog closes if the user logs out or
 * the application is locked.
 */
export async function askForPicturePath(
  { showOpenDialog }: Pick<Desktop, 'showOpenDialog'>,
  session: Pick<SessionManager, 'current' | 'leaving'> | undefined,
  log: Pick<Log, 'error'>,
): Promise<string | undefined> {
  if (!session?.current()) return undefined;
  try {
    return await showOpenDialog(PICTURE, session.leaving());
  } catch (error) {
    log.error(`No picture could be chosen (${getErrorName(error)}).`, error);
    return undefined;
  }
}
