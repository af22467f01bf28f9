// The lab's audit log: what its computers report, what the server sees happen itself, and the pages that people read.
import {
  type AuditPage,
  type AuditQuery,
  type AuditUploadResponse,
  auditTargetType,
  type LocalAuditLogEvent,
  parseLocalAuditLogEvent,
} from '@orvane/contracts';
import type { AuditEntry, Change, Lab } from './lab.ts';
import type { LabComputer } from './setup.ts';

export function auditEntry(lab: Lab, computer: LabComputer, event: LocalAuditLogEvent): AuditEntry {
  const { id, actorId, action, occurredAt, targetId, before, after, reason } = event;
  return {
    id,
    action,
    actorId,
    actorName: lab.setup.staff.find(person => person.id === actorId)?.name ?? null,
    labComputerId: computer.id,
    labComputerName: computer.name,
    targetType: auditTargetType(action),
    targetId: targetId ?? actorId ?? '',
    before: before ?? null,
    after: after ?? null,
    valuesWithheld: false,
    reason: reason ?? null,
    occurredAt,
    receivedAt: lab.now(),
  };
}

/** Each event is judged alone, and one that came before is accepted again without being kept twice. */
export function takeAuditEvents(lab: Lab, computer: LabComputer, events: unknown[]): AuditUploadResponse {
  const held = new Set(lab.audit.map(entry => entry.id));
  const kept: Change[] = [];
  const results = events.map((event): AuditUploadResponse['results'][number] => {
    const judged = parseLocalAuditLogEvent(event);
    if (!judged.ok) return { id: judged.id, status: 'refused', code: judged.code };
    const { id } = judged.event;
    if (!held.has(id)) kept.push({ kind: 'audit', entry: auditEntry(lab, computer, judged.event) });
    held.add(id);
    return { id, status: 'accepted' };
  });
  lab.commit(kept);
  return { results };
}

/** Newest first; the cursor is the number of entries that later pages still hold. */
export function auditPage(audit: readonly AuditEntry[], query: AuditQuery): AuditPage {
  const wanted = (entry: AuditEntry): boolean =>
    (!query.from || Date.parse(entry.receivedAt) >= Date.parse(query.from)) &&
    (!query.to || Date.parse(entry.receivedAt) <= Date.parse(query.to)) &&
    (!query.actorId || entry.actorId === query.actorId) &&
    (!query.action || entry.action === query.action) &&
    (!query.targetType || entry.targetType === query.targetType) &&
    (!query.targetId || entry.targetId === query.targetId) &&
    (!query.about || entry.targetId === query.about);
  const entries: AuditEntry[] = [];
  let place = query.cursor ? Number(query.cursor) : audit.length;
  for (; place > 0 && entries.length < query.limit; place--) {
    const entry = audit[place - 1];
    if (entry && wanted(entry)) entries.push(entry);
  }
  return { entries, nextCursor: place > 0 ? String(place) : null };
}
