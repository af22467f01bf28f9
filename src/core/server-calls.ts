// Calls the lab's server for the logged-in user. Errors become codes that are safe to show.
import {
  AccessError,
  type AuthGateway,
  type ConflictServer,
  LabComputerBlockedError,
  type SessionManager,
  TransportError,
  UpgradeRequiredError,
} from '@orvane/application';
import type { AuditPage, AuditQuery } from '@orvane/contracts';
import { DomainError } from '@orvane/domain';

export interface AuditServer {
  list(token: string, query: Partial<AuditQuery>): Promise<AuditPage>;
}

const offline = async (): Promise<never> => {
  throw new AccessError('OFFLINE');
};

/** Stands in for the lab's server if none is configured. Every call fails with `OFFLINE`, as without a connection. */
export const NO_SERVER: AuthGateway = { login: offline, changePassword: offline, pickLab: offline, logout: offline };
export const NO_CONFLICT_SERVER: ConflictServer = { fetchCurrent: offline, resolve: offline };

const isRefusal = (error: unknown) => error instanceof AccessError || error instanceof DomainError;

/** Calls the server with the user's login. Every error except a refusal by the server counts as a lost connection. */
export const withLogin =
  <Server>(session: SessionManager, server: Server | undefined) =>
  <Answer>(call: (server: Server, token: string) => Promise<Answer>): Promise<Answer> =>
    session.authenticated(async token => {
      if (!server) return offline();
      try {
        return await call(server, token);
      } catch (error) {
        throw isRefusal(error) ? error : new AccessError('OFFLINE');
      }
    });

/**
 * Returns the same functions, but `fetchCurrent` throws only errors with known codes. The sync client's own errors contain too
 * much detail for users.
 */
export const withSafeFetchCurrentErrors = (server: ConflictServer): ConflictServer => ({
  resolve: (...settled) => server.resolve(...settled),
  async fetchCurrent(patientId) {
    try {
      return await server.fetchCurrent(patientId);
    } catch (error) {
      throw safeFailure(error);
    }
  },
});

function safeFailure(error: unknown): AccessError | DomainError {
  if (error instanceof AccessError) return error;
  if (error instanceof LabComputerBlockedError) return new DomainError(error.code, error.code);
  if (error instanceof UpgradeRequiredError) return new DomainError('UPGRADE_REQUIRED', 'UPGRADE_REQUIRED');
  if (error instanceof TransportError && error.code === 'SERVER_ERROR') return new DomainError(error.code, error.code);
  return new AccessError('OFFLINE');
}
