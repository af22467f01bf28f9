import type { Session } from './connection.ts';
import { callPrivately, listenPrivately } from './private-socket.ts';
import { runningFolder } from './single-instance.ts';

const SOCKET = 'picture';

/** Lets the same user take screenshots of the window if it runs without a display. */
export function offerPictures(userData: string, page: Session): Promise<void> {
  return listenPrivately(runningFolder(userData), SOCKET, async caller => {
    const picture = await page.send('Page.captureScreenshot', { format: 'png' }).catch(() => undefined);
    caller.end(Buffer.from(picture?.data ?? '', 'base64'));
  });
}

/** Takes a screenshot of the window as a PNG. Returns undefined if no window without a display is open. */
export async function takePicture(userData: string): Promise<Buffer | undefined> {
  const window = await callPrivately(runningFolder(userData), SOCKET);
  const parts = (await window?.toArray()) ?? [];
  return parts.length > 0 ? Buffer.concat(parts) : undefined;
}
