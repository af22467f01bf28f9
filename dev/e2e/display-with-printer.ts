// A display and a printer that only a test uses. Nothing appears on the computer's own display, and its own printers print nothing.
import { execFileSync, spawn } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { delimiter, join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { inject, vi } from 'vitest';
import { findProgram } from '../../src/shell/programs.ts';
import { PRINT_SERVICE } from '../system-packages.ts';
import { endAfterTests } from './application.ts';

export interface DisplayWithPrinter {
  /** The environment variables of a program that uses this display and this printer. */
  env: NodeJS.ProcessEnv;
  /** Presses keys one after another. Takes the key names of the program `xdotool`, such as "Return" and "ctrl+p". */
  press(...keys: string[]): void;
  /** The documents that were printed, with the oldest first. */
  printedDocuments(): Buffer[];
  /** The name of the last print job, as users see it in the printer's queue. */
  lastJobName(): string;
}

export async function openDisplayWithPrinter(): Promise<DisplayWithPrinter> {
  const display = spawn('Xvfb', ['-displayfd', '1', '-screen', '0', '1320x900x24'], { stdio: ['ignore', 'pipe', 'ignore'] });
  endAfterTests(display);
  const number = await new Promise<string>(resolve => display.stdout.setEncoding('utf8').once('data', resolve));
  const printer = await startPrinter();
  const env = {
    DISPLAY: `:${number.trim()}`,
    WAYLAND_DISPLAY: undefined,
    CUPS_SERVER: printer.socket,
    PATH: [createFolderWithZenity(), process.env.PATH].join(delimiter),
  };
  return {
    env,
    press(...keys) {
      for (const key of keys) execFileSync('xdotool', ['key', key], { env: { ...process.env, ...env } });
    },
    printedDocuments() {
      const documents = readdirSync(printer.jobs).filter(name => name.startsWith('d'));
      return documents.sort().map(name => readFileSync(join(printer.jobs, name)));
    },
    lastJobName() {
      const file = readdirSync(printer.jobs).findLast(name => name.startsWith('c'));
      if (!file) return '';
      const job = readFileSync(join(printer.jobs, file));
      // In the file of a job, each value follows its name, after two bytes with the value's length.
      const start = job.indexOf('job-name') + 'job-name'.length;
      return job.toString('utf8', start + 2, start + 2 + job.readUInt16BE(start));
    },
  };
}

/**
 * Creates an empty program `zenity`, and returns its folder. If this program for file dialogs is missing, `npm start` installs
 * it, which would take up to half a minute. The tests open no file dialogs.
 */
function createFolderWithZenity(): string {
  const folder = mkdtempSync(join(inject('dataFolders'), 'programs-'));
  writeFileSync(join(folder, 'zenity'), '', { mode: 0o755 });
  return folder;
}

/** The printer takes PDFs as they are, and its only paper is A4. The print dialog refuses a printer without such a description. */
const PRINTER_DESCRIPTION = [
  '*PPD-Adobe: "4.3"',
  '*cupsFilter2: "application/pdf application/pdf 0 -"',
  '*OpenUI *PageSize: PickOne',
  '*DefaultPageSize: A4',
  '*PageSize A4: ""',
  '*CloseUI: *PageSize',
  '*DefaultImageableArea: A4',
  '*ImageableArea A4: "0 0 595 842"',
  '*DefaultPaperDimension: A4',
  '*PaperDimension A4: "595 842"',
];

/** Starts a print service that keeps all its files in a folder of its own, and only accepts jobs through a socket there. */
async function startPrinter(): Promise<{ socket: string; jobs: string }> {
  const folder = mkdtempSync(join(inject('dataFolders'), 'printer-'));
  const socket = join(folder, 'socket');
  const jobs = join(folder, 'jobs');
  for (const name of ['jobs', 'temporary', 'state', 'cache', 'ppd']) mkdirSync(join(folder, name));
  const write = (name: string, lines: readonly string[]) => {
    writeFileSync(join(folder, name), `${lines.join('\n')}\n`);
    return join(folder, name);
  };
  const folders = [`ServerRoot ${folder}`, `StateDir ${folder}/state`, `CacheDir ${folder}/cache`, `RequestRoot ${jobs}`];
  const logs = ['AccessLog', 'ErrorLog', 'PageLog'].map(name => `${name} ${folder}/${name}`);
  const files = write('files.conf', ['FileDevice Yes', `TempDir ${folder}/temporary`, ...folders, ...logs]);
  const open = ['<Location />', 'Order allow,deny', 'Allow all', '</Location>'];
  const settings = write('service.conf', [
    `Listen ${socket}`,
    'Browsing Off',
    'PreserveJobFiles Yes',
    'DirtyCleanInterval 0',
    ...open,
  ]);
  const printer = ['DeviceURI file:///dev/null', 'State Idle', 'Accepting Yes'];
  write('printers.conf', ['<DefaultPrinter LabPrinter>', ...printer, '</DefaultPrinter>']);
  write('ppd/LabPrinter.ppd', PRINTER_DESCRIPTION);

  endAfterTests(spawn(findProgram(PRINT_SERVICE) ?? '', ['-f', '-c', settings, '-s', files], { stdio: 'ignore' }));
  await vi.waitUntil(() => existsSync(socket), { timeout: 10_000 });
  return { socket: await answerFirstListLast(socket, join(folder, 'slow-socket')), jobs };
}

/** Only the browser's requests for a list of printers that it needs for printing contain this text. */
const LIST_REQUEST = 'queued-job-count';

/**
 * Starts a server between the browser and the print service, and returns its socket. For its first print, the browser requests two
 * lists of printers at once. On a busy computer, the first list can arrive last. This server makes sure that it does.
 */
async function answerFirstListLast(service: string, socket: string): Promise<string> {
  let lists = 0;
  const secondList = Promise.withResolvers<void>();
  const server = createServer(fromBrowser => {
    const toService = connect(service);
    toService.pipe(fromBrowser);
    fromBrowser.on('data', async request => {
      if (request.includes(LIST_REQUEST)) {
        lists++;
        if (lists === 1) await secondList.promise.then(() => wait(200));
        if (lists === 2) toService.once('end', secondList.resolve);
      }
      toService.write(request);
    });
    fromBrowser.on('end', () => toService.end());
    // The browser closes its connections without notice when it ends.
    for (const connection of [fromBrowser, toService]) connection.on('error', () => connection.destroy());
  });
  await new Promise<void>(resolve => server.listen(socket, resolve));
  return socket;
}
