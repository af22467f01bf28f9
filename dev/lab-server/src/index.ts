// A stand-in for the lab's server, for trying the application and for its tests: the real protocol, one lab, one file.
import type { AddressInfo } from 'node:net';
import { type ServerType, serve } from '@hono/node-server';
import { Hono } from 'hono';
import { Refusal } from './callers.ts';
import { Lab } from './lab.ts';
import { activationRoutes, personRoutes } from './person-routes.ts';
import type { Setup } from './setup.ts';
import { syncRoutes } from './sync-routes.ts';

export * from './lab.ts';
export type * from './setup.ts';

export interface LabServerOptions {
  /** Where the lab is kept; null keeps it in memory. */
  file: string | null;
  /** The set-up of a lab that the file does not hold yet. */
  setup: () => Setup;
  port?: number;
  mostPushBytes?: number;
}

export interface LabServer {
  url: string;
  lab: Lab;
  close: () => Promise<void>;
}

export async function startLabServer({
  file,
  setup,
  port = 0,
  mostPushBytes = 4 * 1024 * 1024,
}: LabServerOptions): Promise<LabServer> {
  const lab = new Lab(file, setup);
  const app = new Hono();
  app.onError((error, c) => {
    if (error instanceof Refusal) return c.json({ code: error.code }, error.status);
    console.error('The lab server failed:', error);
    return c.json({ code: 'SERVER_ERROR' }, 500);
  });
  app.route('/lab-computers', activationRoutes(lab));
  // Before the computers' own routes, whose token another header carries here.
  app.route('/', personRoutes(lab));
  app.route('/sync', syncRoutes(lab, { mostPushBytes }));

  const server = await new Promise<ServerType>(resolve => {
    const started = serve({ fetch: app.fetch, hostname: '127.0.0.1', port }, () => resolve(started));
  });
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    lab,
    close: () =>
      new Promise((resolve, reject) => {
        if ('closeAllConnections' in server) server.closeAllConnections();
        server.close(error => (error ? reject(error) : resolve()));
      }),
  };
}
