import { activateResponseSchema } from '@orvane/contracts';
import type { LabComputerIdentity } from '../repositories/lab-computer.ts';
import { fetchFromLabServer, post, readBodyIfValid, readRefusal, type ServerOptions } from './requests.ts';

type ActivationErrorCode =
  'INVALID_LAB_COMPUTER_ACTIVATION_CODE' | 'TOO_MANY_ATTEMPTS' | 'INVALID_REQUEST' | 'OFFLINE' | 'DISK_FULL';

/** Contains only an error code, and never the server's response or what the user typed. */
export class ActivationError extends Error {
  override readonly name = 'ActivationError';
  readonly code: ActivationErrorCode;

  constructor(code: ActivationErrorCode) {
    super(code);
    this.code = code;
  }
}

/**
 * Exchanges a one-time activation code for this computer's identity. The code is reported as invalid only if the server says that
 * it is.
 */
export async function activateLabComputer(options: ServerOptions, code: string, name: string): Promise<LabComputerIdentity> {
  const request = post('/lab-computers/activate', { code, name });
  const answer = await fetchFromLabServer(options, request).catch(() => Promise.reject(new ActivationError('OFFLINE')));
  if (answer.ok) {
    const identity = await readBodyIfValid(answer, activateResponseSchema);
    if (!identity?.labComputerToken) throw new ActivationError('OFFLINE');
    return identity;
  }
  const refusal = await readRefusal(answer);
  throw new ActivationError(refusalCode(answer.status, refusal.code));
}

function refusalCode(status: number, code: unknown): ActivationErrorCode {
  if (status === 429) return 'TOO_MANY_ATTEMPTS';
  if (status !== 400) return 'OFFLINE';
  return code === 'INVALID_LAB_COMPUTER_ACTIVATION_CODE' ? code : 'INVALID_REQUEST';
}
