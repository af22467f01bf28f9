import { describe, expect, test } from 'vitest';
import { auditQuerySchema, isStorableJson, jsonByteLength, parseLocalAuditLogEvent } from './index.ts';

const id = 'ABCDEF00-0000-0000-0000-000000000001';
const lowered = id.toLowerCase();
const base = { id, actorId: null, occurredAt: '2026-11-08T09:30:00Z' };

describe('an audit event before its upload', () => {
  test.each([
    ['a lock', { action: 'staff-session.locked', before: null }],
    ['a failed login without text', { action: 'staff-login.failed', reason: null }],
    ['a conflict on a patient', { action: 'conflict.cleared', targetId: id, before: { a: 1 }, reason: 'twice' }],
  ])('is accepted: %s', (_, fields) => {
    expect(parseLocalAuditLogEvent({ ...base, ...fields })).toMatchObject({ ok: true, event: { ...fields, id: lowered } });
  });

  const sized = (bytes: number) => ({ a: 'x'.repeat(bytes - jsonByteLength({ a: '' })) });
  const deep = (levels: number) => JSON.parse(`${'['.repeat(levels)}${']'.repeat(levels)}`);

  test.each<[string, object, string]>([
    ['a lock that names a target', { action: 'staff-session.locked', targetId: id }, 'INVALID_EVENT'],
    ['a lock with values', { action: 'staff-session.locked', before: {} }, 'INVALID_EVENT'],
    ['a lock with later values', { action: 'staff-session.locked', before: null, after: {} }, 'INVALID_EVENT'],
    ['a failed login with text', { action: 'staff-login.failed', reason: 'typed' }, 'INVALID_EVENT'],
    ['a conflict without a patient', { action: 'conflict.cleared' }, 'INVALID_EVENT'],
    ['a conflict on no id', { action: 'conflict.cleared', targetId: 'x' }, 'INVALID_EVENT'],
    ['an unknown action', { action: 'staff.created' }, 'UNKNOWN_ACTION'],
    ['values one byte too large, whatever else is wrong', { action: 'conflict.cleared', before: sized(65_537) }, 'TOO_LARGE'],
    ['values of the largest size on the wrong action', { action: 'staff-login.failed', before: sized(65_536) }, 'INVALID_EVENT'],
    ['values too deep to write', { action: 'conflict.cleared', targetId: id, after: { a: deep(20_000) } }, 'INVALID_EVENT'],
    ['values that no JSON holds', { action: 'conflict.cleared', targetId: id, after: { a: 1n } }, 'INVALID_EVENT'],
  ])('is refused: %s', (_, fields, code) => {
    expect(parseLocalAuditLogEvent({ ...base, ...fields })).toEqual({ ok: false, id: lowered, code });
  });

  test.each([null, 'text', {}, { ...base, id: 'x', action: 'staff.created' }])('without a readable id is refused: %j', input => {
    expect(parseLocalAuditLogEvent(input)).toEqual({ ok: false, id: null, code: 'INVALID_EVENT' });
  });
});

test('values may contain only texts that can be stored, also as keys, and be nested 32 levels deep', () => {
  const nested = (levels: number): unknown => (levels === 0 ? 'text' : { a: nested(levels - 1) });
  expect(isStorableJson(nested(32))).toBe(true);
  expect(isStorableJson(nested(33))).toBe(false);
  expect(isStorableJson({ a: [1, true, null, '😀'] })).toBe(true);
  expect(isStorableJson({ a: ['\0'] })).toBe(false);
  expect(isStorableJson({ a: { '\udc00': 1 } })).toBe(false);
});

test('the size of a value is the number of bytes of its JSON', () => {
  expect(jsonByteLength('abc')).toBe(5);
  expect(jsonByteLength({ é: '₹😀' })).toBe('{"":""}'.length + 2 + 3 + 4);
  expect(() => jsonByteLength(undefined)).toThrow();
});

test.each([
  [{}, 50],
  [{ limit: '25' }, 25],
  [{ limit: 100 }, 100],
  [{ limit: 0 }, undefined],
  [{ limit: '101' }, undefined],
  [{ limit: '1e1' }, undefined],
  [{ cursor: 'a.b' }, undefined],
])('the query %j asks for %s entries', (query, limit) => {
  expect(auditQuerySchema.safeParse(query).data?.limit).toBe(limit);
});
