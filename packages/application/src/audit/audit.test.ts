import { randomUUID } from 'node:crypto';
import { EMPTY_UPLOAD_BYTES, LocalAuditLog, pack, type StoredAuditEvent, uploadAudit } from '@orvane/application';
import { type AuditUploadResponse, jsonByteLength, type LocalAuditLogEvent } from '@orvane/contracts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestStore, type TestStore } from '../../../../src/core/db/testing.ts';
import { BatchTooLargeError, TransportError } from '../sync/index.ts';

const clock = { now: () => new Date('2026-11-08T09:00:00.000Z') };
const ids = { next: () => randomUUID() };
let store: TestStore;
beforeEach(() => {
  store = openTestStore();
});
afterEach(() => store.close());

const event = (fields: Partial<StoredAuditEvent> = {}): StoredAuditEvent => ({
  id: randomUUID(),
  actorId: null,
  action: 'staff-login.failed',
  occurredAt: clock.now().toISOString(),
  ...fields,
});
const add = async (...events: StoredAuditEvent[]) => {
  for (const one of events) await store.auditOutbox.add(one);
};
const waiting = async () => (await store.auditOutbox.oldest(1000)).length;

/** A fake server. `takes` returns the status of each event, or null if the response leaves the event out. */
function server(
  takes = (_event: LocalAuditLogEvent, _place: number, _size: number): 'accepted' | 'refused' | null => 'accepted',
) {
  const sizes: number[] = [];
  const dropped: [string, number][] = [];
  const send = async (events: LocalAuditLogEvent[]): Promise<AuditUploadResponse> => {
    sizes.push(events.length);
    return {
      results: events.flatMap((one, place) => {
        const status = takes(one, place, events.length);
        return status ? { id: one.id, status } : [];
      }),
    };
  };
  return { sizes, dropped, upload: () => uploadAudit(store.auditOutbox, send, (...drop) => dropped.push(drop)) };
}

test('events are uploaded in batches, and deleted once the server has responded to each', async () => {
  await add(...Array.from({ length: 450 }, () => event()));
  const all = server();
  await all.upload();
  expect([all.sizes, await waiting()]).toEqual([[200, 200, 50], 0]);

  await add(event(), event(), event());
  const forgetful = server((_, place) => [null, 'refused' as const, 'accepted' as const][place] ?? null);
  await forgetful.upload();
  expect([forgetful.sizes, forgetful.dropped, await waiting()]).toEqual([[3], [['REJECTED', 1]], 1]);
});

test('events that this version cannot read or that are too large for an upload are dropped and counted', async () => {
  const huge = event({ action: 'sensitive.refused', reason: 'x'.repeat(500) });
  await add(event({ action: 'sensitive.unheard-of' }), ...Array.from({ length: 3 }, () => event()), huge, event(), event());
  await add(event({ action: 'conflict.discarded', targetId: 'no patient' }));
  const small = server((one, _, size) => {
    if (size > 2 || one.id === huge.id) throw new BatchTooLargeError();
    return 'accepted';
  });
  await small.upload();
  expect(small.dropped).toEqual([
    ['INVALID', 2],
    ['TOO_LARGE', 1],
  ]);
  expect(small.sizes.slice(0, 3)).toEqual([6, 3, 2]);
  expect(await waiting()).toBe(0);
});

test('a failed upload keeps every event', async () => {
  await add(event(), event());
  const offline = server(() => {
    throw new TransportError('OFFLINE');
  });
  await expect(offline.upload()).rejects.toMatchObject({ code: 'OFFLINE' });
  expect(await waiting()).toBe(2);
});

test('a batch may be exactly as large as the limit of an upload', () => {
  const filled = (bytes: number) => {
    const empty = { ...event(), action: 'sensitive.refused', reason: '' } as LocalAuditLogEvent;
    return { event: { ...empty, reason: 'x'.repeat(bytes - jsonByteLength(empty)) } };
  };
  const half = (4 * 1024 * 1024 - EMPTY_UPLOAD_BYTES - 1) / 2;
  const exact = [filled(Math.floor(half)), filled(Math.ceil(half))];
  expect(pack(exact)).toHaveLength(2);
  expect(pack([filled(Math.floor(half) + 1), filled(Math.ceil(half))])).toHaveLength(1);
  expect(pack([filled(5 * 1024 * 1024), filled(300)])).toHaveLength(1);
});

test('an event that cannot be stored is reported, and the user’s action continues', async () => {
  const onProblem = vi.fn(() => {
    throw new Error('the log file is full');
  });
  const log = new LocalAuditLog({ outbox: store.auditOutbox, clock, ids, onProblem });
  await log.record('staff-login.failed', null);
  await log.record('staff-session.locked', 'nobody');
  store.db.exec('DROP TABLE audit_outbox');
  await log.record('staff-session.locked', randomUUID());
  expect(onProblem.mock.calls).toEqual([['AUDIT_LOG_EVENT_INVALID'], ['AUDIT_WRITE_FAILED']]);
});
