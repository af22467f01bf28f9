import type { CompositionOptions } from '../desktop-core.ts';
import type { Fetch } from './http.ts';
import { HttpAdminServer } from './http-admin-server.ts';
import { HttpAuthGateway } from './http-auth-gateway.ts';
import { HttpSyncTransport, type HttpSyncTransportOptions } from './http-sync-transport.ts';

export interface LabServerOptions {
  baseUrl: string;
  fetch: Fetch;
  /** This computer's own token; fails while it is not activated. */
  getLabComputerToken: () => string;
  sync?: Pick<HttpSyncTransportOptions, 'requestTimeoutMs' | 'streamBackoff'>;
}

/** Every client of the lab's server, as the core takes them. */
export function labServerClients({ sync, ...server }: LabServerOptions) {
  const transport = new HttpSyncTransport({ ...server, getToken: server.getLabComputerToken, ...sync });
  const auth = new HttpAuthGateway(server);
  return {
    transport,
    auth,
    conflictServer: {
      fetchCurrent: patientId => transport.fetchPatient(patientId),
      resolve: (...settled) => auth.resolveConflict(...settled),
    },
    auditServer: { list: (...asked) => auth.listAudit(...asked) },
    adminServer: new HttpAdminServer(server),
  } satisfies Partial<CompositionOptions>;
}
