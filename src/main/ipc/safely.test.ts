/*
 * Checks that a thrown value becomes a refusal with a code, and that its message appears neither
 * in the answer nor in the log. Each case lists the thrown value, the expected code and the
 * expected log lines.
 */
import { AccessError } from '@orvane/application';
import { DomainError } from '@orvane/domain';
import { expect, it } from 'vitest';
import { safely } from './safely.ts';

// A `DomainError` doesn't guarantee that its code is passed on: `Asha-Verma` becomes `INTERNAL`
// and is logged, while the two expected refusals above it log nothing.
it.each([
  [new DomainError('PATIENT_INVOICE_NOT_FOUND', 'Asha Verma has none'), 'PATIENT_INVOICE_NOT_FOUND', []],
  [new AccessError('OFFLINE'), 'OFFLINE', []],
  [new DomainError('Asha-Verma', 'x'), 'INTERNAL', ['A request on computers:startup failed (DomainError).']],
  [new TypeError('Asha Verma'), 'INTERNAL', ['A request on computers:startup failed (TypeError).']],
  [
    Object.assign(new Error('Asha Verma'), { code: 'SQLITE_FULL' }),
    'DISK_FULL',
    ['A request on computers:startup failed (Error).'],
  ],
  ['Asha Verma', 'INTERNAL', ['A request on computers:startup failed (unknown).']],
])('an error with %s is reported as a code, without its message', async (failure, code, logged) => {
  const lines: string[] = [];
  const log = { info() {}, warn() {}, error: (line: string) => lines.push(line) };
  const fail = () => {
    throw failure;
  };
  expect(await safely('computers:startup', log, fail)).toEqual({ ok: false, code });
  expect(lines).toEqual(logged);
});
