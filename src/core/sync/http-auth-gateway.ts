import { AccessError, type AccessErrorCode, type AuthGateway, type LoginAnswer } from '@orvane/application';
import {
  type AuditPage,
  type AuditQuery,
  auditPageSchema,
  type LoginRequest,
  loginResponseSchema,
  type ResolveConflictRequest,
  type ResolveConflictResponse,
  resolveConflictResponseSchema,
  type SessionProfile,
  sessionProfileSchema,
} from '@orvane/contracts';
import { DomainError } from '@orvane/domain';
import type { z } from 'zod';
import { discard, path } from './http.ts';
import {
  type ComputerOptions,
  get,
  type LabRequest,
  post,
  queryOf,
  readBodyIfValid,
  readRefusal,
  sendRequestAsComputer,
} from './requests.ts';

/** The server's error codes that are passed on unchanged. Any other code is replaced by one that depends on the HTTP status. */
const KNOWN = [
  'INVALID_LOGIN',
  'NO_LAB_ACCESS',
  'TOO_MANY_ATTEMPTS',
  'BUSY',
  'PASSWORD_UNCHANGED',
] as const satisfies AccessErrorCode[];

/**
 * Calls the lab server's routes for logging in and out, changing a password, choosing a lab, resolving conflicts and reading the
 * audit log.
 */
export class HttpAuthGateway implements AuthGateway {
  readonly #options: ComputerOptions;

  constructor(options: ComputerOptions) {
    this.#options = options;
  }

  async login({ username, password }: LoginRequest): Promise<LoginAnswer> {
    const answer = await read(await this.#send(post('/auth/login', { username, password })), loginResponseSchema);
    if (answer.status !== 'ok') return answer;
    const { status, token, profile } = answer;
    if (!token) throw new AccessError('OFFLINE');
    return { status, token, profile };
  }

  async changePassword(changeToken: string, currentPassword: string, newPassword: string): Promise<void> {
    await discard(await this.#send(post('/auth/password', { currentPassword, newPassword }), changeToken));
  }

  async logout(token: string): Promise<void> {
    await discard(await this.#send(post('/auth/logout'), token));
  }

  async pickLab(token: string, labId: string): Promise<SessionProfile> {
    return read(await this.#sendInSession(token, post('/auth/lab', { labId })), sessionProfileSchema);
  }

  /**
   * Tells the server how a user resolved a conflict. If the response is `nothing-logged`, the caller must add the decision to the
   * audit log.
   */
  async resolveConflict(
    token: string,
    changeId: string,
    resolution: ResolveConflictRequest,
  ): Promise<ResolveConflictResponse['status']> {
    const request = post(path('sync', 'conflicts', changeId, 'resolve'), resolution);
    return (await read(await this.#sendInSession(token, request), resolveConflictResponseSchema)).status;
  }

  async listAudit(token: string, query: Partial<AuditQuery>): Promise<AuditPage> {
    return read(await this.#sendInSession(token, get(`/audit-log${queryOf(query)}`)), auditPageSchema);
  }

  async #send(request: LabRequest, token?: string): Promise<Response> {
    const answer = await sendRequestAsComputer(this.#options, request, token);
    if (answer.ok) return answer;
    const { code } = await readRefusal(answer);
    throw refusal(answer.status, code, token === undefined ? 'INVALID_LOGIN' : 'NEEDS_ONLINE_LOGIN');
  }

  /**
   * Sends a request for a logged-in user. If the server forbids it or fails, the error says so and isn't reported as a lost
   * connection.
   */
  async #sendInSession(token: string, request: LabRequest): Promise<Response> {
    const answer = await sendRequestAsComputer(this.#options, request, token);
    if (answer.ok) return answer;
    const { code } = await readRefusal(answer);
    const { status } = answer;
    if (status === 403) throw code === 'NO_LAB_ACCESS' ? new AccessError(code) : new DomainError('FORBIDDEN', 'FORBIDDEN');
    if (status === 426) throw new DomainError('UPGRADE_REQUIRED', 'UPGRADE_REQUIRED');
    if (status >= 500) throw new DomainError('SERVER_ERROR', 'SERVER_ERROR');
    throw refusal(status, code, 'NEEDS_ONLINE_LOGIN');
  }
}

/**
 * Turns a refusal into an error. An unclear response becomes `OFFLINE`, so that people can still log in offline when the server
 * fails.
 */
function refusal(status: number, code: unknown, unauthorised: 'INVALID_LOGIN' | 'NEEDS_ONLINE_LOGIN'): AccessError {
  const known = KNOWN.find(one => one === code);
  if (known) return new AccessError(known);
  if (status === 401) return new AccessError(unauthorised);
  if (status === 429) return new AccessError('TOO_MANY_ATTEMPTS');
  return new AccessError(status === 400 ? 'INVALID_REQUEST' : 'OFFLINE');
}

async function read<Schema extends z.ZodType>(answer: Response, schema: Schema): Promise<z.output<Schema>> {
  const body = await readBodyIfValid(answer, schema);
  if (body === undefined) throw new AccessError('OFFLINE');
  return body;
}
