import type { Session } from './connection.ts';
import { connectToPrivateSocket, listenOnPrivateSocket } from './private-socket.ts';
import { getLockAndSocketFolder } from './single-instance.ts';

const SOCKET = 'picture';

/** Lets local programs take screenshots of a window that runs without a display. Only programs of the same user have access. */
export function answerScreenshotRequests(userData: string, page: Session): Promise<void> {
  return listenOnPrivateSocket(getLockAndSocketFolder(userData), SOCKET, async caller => {
    const picture = await page.send('Page.captureScreenshot', { format: 'png' }).catch(() => undefined);
    caller.end(Buffer.from(picture?.data ?? '', 'base64'));
  });
}

/** Takes a screenshot of a window that runs without a display, as a PNG. Returns undefined if no such window is open. */
export async function requestHeadlessScreenshot(userData: string): Promise<Buffer | undefined> {
  const window = await connectToPrivateSocket(getLockAndSocketFolder(userData), SOCKET);
  const parts = (await window?.toArray()) ?? [];
  return parts.length > 0 ? Buffer.concat(parts) : undefined;
}
