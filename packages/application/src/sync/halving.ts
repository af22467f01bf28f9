import { BatchTooLargeError } from './errors.ts';

/**
 * Sends all items at once. If the server refuses the batch as too large, halves it until the server accepts it. The caller must
 * then send the remaining items. Throws `BatchTooLargeError` only if the first item alone is too large.
 */
export async function sendFirstItemsThatFit<Item, Answer>(
  items: readonly Item[],
  send: (batch: readonly Item[]) => Promise<Answer>,
): Promise<{ sent: readonly Item[]; answer: Answer }> {
  try {
    return { sent: items, answer: await send(items) };
  } catch (error) {
    if (!(error instanceof BatchTooLargeError) || items.length < 2) throw error;
    return sendFirstItemsThatFit(items.slice(0, Math.ceil(items.length / 2)), send);
  }
}
