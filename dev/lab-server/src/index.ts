// Replaces the lab's server for automated tests and for trying the application. It uses the real protocol, and stores one company
// in one file.
import type { AddressInfo } from 'node:net';
import { type ServerType, serve } from '@hono/node-server';
import { Hono } from 'hono';
import { compress } from 'hono/compress';
import { Company, type FirstSetup } from './company.ts';
import type { Lab } from './lab.ts';
import { loginRoutes } from './person-routes.ts';
import { Refusal } from './refusal.ts';
import { serveRoutes } from './routes.ts';
import { SECTIONS } from './sections.ts';
import { syncRoutes } from './sync-routes.ts';
import { Traffic } from './traffic.ts';

export type * from './company.ts';
export type * from './lab.ts';
export type * from './people.ts';
export type * from './setup.ts';

export interface LabServerOptions {
  /** The file that stores the company's data. Null keeps the data only in memory. */
  file: string | null;
  /** Creates the company and its first lab. Called if nothing is stored yet. */
  setup: () => FirstSetup;
  port?: number;
  mostPushBytes?: number;
  clock?: () => Date;
}

export interface LabServer {
  url: string;
  company: Company;
  /** The company's first lab. A company can have several labs. */
  lab: Lab;
  traffic: Traffic;
  /** Makes the server unreachable until `start` opens it again at the same address. All people must then log in again. */
  stop: () => Promise<void>;
  start: () => Promise<void>;
  close: () => Promise<void>;
}

export async function startLabServer({
  file,
  setup,
  port = 0,
  mostPushBytes = 4 * 1024 * 1024,
  clock,
}: LabServerOptions): Promise<LabServer> {
  const company = new Company(file, setup, clock);
  const traffic = new Traffic();
  const app = new Hono();
  app.use(compress());
  // Without this header, Node would send the real time, even if the server has a simulated clock.
  app.use(async (c, next) => {
    await next();
    c.header('date', company.clock().toUTCString());
  });
  app.onError((error, c) => {
    if (error instanceof Refusal) return c.json({ code: error.code, ...error.more }, error.status);
    console.error('The lab server failed:', error);
    return c.json({ code: 'SERVER_ERROR' }, 500);
  });
  app.use(traffic.middleware);
  app.route('/', loginRoutes(company));
  // These routes must come first, because they include `/sync/conflicts/:id/resolve`. The sync routes would refuse this request,
  // since it comes from a user and not from a computer.
  app.route('/', serveRoutes(company, SECTIONS));
  app.route('/sync', syncRoutes(company, { mostPushBytes }));

  const listen = (at: number) =>
    new Promise<ServerType>(resolve => {
      const started = serve({ fetch: app.fetch, hostname: '127.0.0.1', port: at }, () => resolve(started));
    });
  let server = await listen(port);
  const { port: address } = server.address() as AddressInfo;
  const stop = () =>
    new Promise<void>((resolve, reject) => {
      if (!server.listening) return resolve();
      if ('closeAllConnections' in server) server.closeAllConnections();
      server.close(error => (error ? reject(error) : resolve()));
    });
  return {
    url: `http://127.0.0.1:${address}`,
    company,
    lab: company.firstLab,
    traffic,
    stop,
    async start() {
      company.sessions.endAll();
      server = await listen(address);
    },
    close: stop,
  };
}
