import { BatchTooLargeError } from './errors.ts';

/**
 * Sends the batch, or as much of its front as the server takes: while one is refused as too large, its first half goes, the
 * larger one when the number is odd. Fails with `BatchTooLargeError` only when the first item alone is too large.
 */
export async function sendWhatFits<Item, Answer>(
  items: readonly Item[],
  send: (batch: readonly Item[]) => Promise<Answer>,
): Promise<{ sent: readonly Item[]; answer: Answer }> {
  try {
    return { sent: items, answer: await send(items) };
  } catch (error) {
    if (!(error instanceof BatchTooLargeError) || items.length < 2) throw error;
    return sendWhatFits(items.slice(0, Math.ceil(items.length / 2)), send);
  }
}
