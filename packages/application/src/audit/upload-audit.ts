import { type AuditUploadResponse, jsonByteLength, type LocalAuditLogEvent, parseLocalAuditLogEvent } from '@orvane/contracts';
import type { AuditOutbox } from '../store/index.ts';
import { BatchTooLargeError } from '../sync/errors.ts';
import { sendFirstItemsThatFit } from '../sync/halving.ts';

/** The most events that the server accepts in one request. */
const BATCH_EVENTS = 200;
const BATCH_BYTES = 4 * 1024 * 1024;

export const EMPTY_UPLOAD_BYTES = jsonByteLength({ events: [] });

/** Why an event was dropped: this version can't read it, it is too large for an upload, or the server refused it. */
export type AuditDropReason = 'INVALID' | 'TOO_LARGE' | 'REJECTED';

interface ReadyAuditEvent {
  /** The id under which the outbox keeps the event. */
  id: string;
  event: LocalAuditLogEvent;
}

/** The oldest events that fit into one upload. The first event is always included, even if it is too large. */
export function pack<Ready extends { event: LocalAuditLogEvent }>(ready: readonly Ready[]): Ready[] {
  let bytes = EMPTY_UPLOAD_BYTES;
  const past = ready.findIndex(({ event }, place) => {
    bytes += jsonByteLength(event) + (place > 0 ? 1 : 0);
    return place > 0 && bytes > BATCH_BYTES;
  });
  return past < 0 ? [...ready] : ready.slice(0, past);
}

/**
 * Uploads the stored events. If the server's response has no result for some events, they stay stored and the upload stops.
 * Refused events are deleted, because the server would only refuse them again.
 */
export async function uploadAudit(
  outbox: AuditOutbox,
  send: (events: LocalAuditLogEvent[]) => Promise<AuditUploadResponse>,
  onDropped: (reason: AuditDropReason, count: number) => void,
): Promise<void> {
  for (;;) {
    const rows = await outbox.oldest(BATCH_EVENTS);
    if (rows.length === 0) return;
    const ready: ReadyAuditEvent[] = [];
    const invalid: string[] = [];
    for (const { id, event } of rows) {
      const judged = parseLocalAuditLogEvent(event);
      if (judged.ok) ready.push({ id, event: judged.event });
      else invalid.push(id);
    }
    if (invalid.length > 0) {
      await outbox.remove(invalid);
      onDropped('INVALID', invalid.length);
    }
    if (ready.length === 0) continue;

    const packed = pack(ready);
    const upload = await sendFirstItemsThatFit(packed, batch => send(batch.map(({ event }) => event))).catch((error: unknown) => {
      if (error instanceof BatchTooLargeError) return null;
      throw error;
    });
    if (!upload) {
      await outbox.remove(packed.slice(0, 1).map(({ id }) => id));
      onDropped('TOO_LARGE', 1);
      continue;
    }
    const answers = new Map(upload.answer.results.map(({ id, status }) => [id, status]));
    const answered = upload.sent.filter(({ event }) => answers.has(event.id));
    if (answered.length === 0) return;
    await outbox.remove(answered.map(({ id }) => id));
    const rejected = answered.filter(({ event }) => answers.get(event.id) === 'refused').length;
    if (rejected > 0) onDropped('REJECTED', rejected);
    if (answered.length < upload.sent.length) return;
  }
}
