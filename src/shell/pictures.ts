import type { Session } from './connection.ts';
import { callPrivately, listenPrivately } from './private-socket.ts';
import { runningFolder } from './single-instance.ts';

const SOCKET = 'picture';

/** Gives a picture of the window's page to whoever started it; for a window that no display shows. */
export function offerPictures(userData: string, page: Session): Promise<void> {
  return listenPrivately(runningFolder(userData), SOCKET, async caller => {
    const picture = await page.send('Page.captureScreenshot', { format: 'png' }).catch(() => undefined);
    caller.end(Buffer.from(picture?.data ?? '', 'base64'));
  });
}

/** The picture as a PNG; undefined when no such window is open. */
export async function takePicture(userData: string): Promise<Buffer | undefined> {
  const window = await callPrivately(runningFolder(userData), SOCKET);
  const parts = (await window?.toArray()) ?? [];
  return parts.length > 0 ? Buffer.concat(parts) : undefined;
}
