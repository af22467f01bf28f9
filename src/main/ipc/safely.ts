import { AccessError, isDiskFull } from '@orvane/application';
import { DomainError } from '@orvane/domain';
import type { Answer } from '@orvane/requests';
import { getErrorName, type Log } from '../log.ts';

/**
 * Matches an error code that may be sent to the application's window. Any other text could be an error message with a patient's
 * data.
 */
export const SAFE_CODE = /^[A-Z][A-Z0-9_]*$/;

/**
 * Runs the work of a request and turns its result or error into a response. For an error, the response contains only a code,
 * because the error message may name a patient.
 */
export async function safely<Data>(channel: string, log: Log, work: () => Data | Promise<Data>): Promise<Answer<Data>> {
  try {
    return { ok: true, data: await work() };
  } catch (error) {
    if (error instanceof AccessError) return { ok: false, code: error.code };
    if (error instanceof DomainError && SAFE_CODE.test(error.code)) return { ok: false, code: error.code };
    log.error(`A request on ${channel} failed (${getErrorName(error)}).`, error);
    return { ok: false, code: isDiskFull(error) ? 'DISK_FULL' : 'INTERNAL' };
  }
}
