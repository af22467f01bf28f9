import type { SessionManager } from '@orvane/application';
import type { Desktop } from '../shell/index.ts';
import { kindOf, type Log } from './log.ts';

const PICTURE = {
  label: 'PNG or JPEG picture',
  // Many a camera writes its endings in capitals, which some dialogs tell apart.
  extensions: ['png', 'jpg', 'jpeg', 'PNG', 'JPG', 'JPEG'],
};

/** The only kind of file that the page's file boxes take. Nobody but the person at work is asked, and only while they are here. */
export async function choosePicture(
  { showOpenDialog }: Pick<Desktop, 'showOpenDialog'>,
  session: Pick<SessionManager, 'current' | 'leaving'> | undefined,
  log: Pick<Log, 'error'>,
): Promise<string | undefined> {
  if (!session?.current()) return undefined;
  try {
    return await showOpenDialog(PICTURE, session.leaving());
  } catch (error) {
    log.error(`No picture could be chosen (${kindOf(error)}).`, error);
    return undefined;
  }
}
