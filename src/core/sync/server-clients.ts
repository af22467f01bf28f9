import type { CompositionOptions } from '../desktop-core.ts';
import type { Fetch } from './http.ts';
import { HttpAdminServer } from './http-admin-server.ts';
import { HttpAuthGateway } from './http-auth-gateway.ts';
import { HttpSyncTransport, type HttpSyncTransportOptions } from './http-sync-transport.ts';

export interface LabServerOptions {
  baseUrl: string;
  fetch: Fetch;
  /** Returns this computer's token. Throws if the computer isn't activated. */
  getLabComputerToken: () => string;
  sync?: Pick<HttpSyncTransportOptions, 'requestTimeoutMs' | 'streamBackoff'>;
}

/** Creates the objects with which the application's back end sends requests to the lab's server. */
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
