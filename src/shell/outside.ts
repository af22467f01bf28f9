import { spawn } from 'node:child_process';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';

type Call = [command: string, ...args: string[]];

/** The command that opens a file or an address with the user's default application. */
const OPENERS: Partial<Record<NodeJS.Platform, (target: string) => Call>> = {
  darwin: target => ['open', target],
  win32: target => ['rundll32.exe', 'url.dll,FileProtocolHandler', target],
};
const openWith = (target: string): Call => OPENERS[process.platform]?.(target) ?? ['xdg-open', target];

/** The command that opens the file manager with a file selected. */
const FILE_MANAGERS: Partial<Record<NodeJS.Platform, (path: string) => Call>> = {
  darwin: path => ['open', '-R', path],
  // The option and the path are separate arguments. Otherwise Explorer would open another folder if the path contains a space.
  win32: path => ['explorer.exe', '/select,', path],
};
const showWithFileManager = (path: string): Call => [
  'dbus-send',
  '--session',
  '--print-reply',
  '--dest=org.freedesktop.FileManager1',
  '/org/freedesktop/FileManager1',
  'org.freedesktop.FileManager1.ShowItems',
  // `dbus-send` splits the list at commas, so commas in the file's URL are encoded.
  `array:string:${pathToFileURL(path).href.replaceAll(',', '%2C')}`,
  'string:',
];

/** Opens a file with the default application. Returns the error message, or an empty text if the file was opened. */
export async function openPath(path: string): Promise<string> {
  return runOpener(openWith(path));
}

export async function openLink(url: string): Promise<void> {
  if (!/^https?:$/.test(new URL(url).protocol)) throw new Error('Only web addresses are opened in the browser');
  const problem = await runOpener(openWith(url));
  if (problem) throw new Error(problem);
}

export async function showInFolder(path: string): Promise<void> {
  const call = (FILE_MANAGERS[process.platform] ?? showWithFileManager)(path);
  const problem = await runOpener(call);
  // On Windows, Explorer reports an error even if it succeeded.
  if (!problem || process.platform === 'win32') return;
  // If the file manager can't select the file, the file's folder is opened without a selection.
  const folderProblem = await openPath(dirname(path));
  if (folderProblem) throw new Error(folderProblem);
}

/** A command that still runs after this many milliseconds counts as successful. It has probably started an application. */
const OPENED_AFTER_MS = 3000;

/**
 * Runs a command that opens another program, which stays open even after this application has ended. Returns the error message,
 * or an empty text.
 */
function runOpener([command, ...args]: Call): Promise<string> {
  const { promise, resolve } = Promise.withResolvers<string>();
  const opener = spawn(command, args, { detached: true, stdio: 'ignore' });
  opener.unref();
  const timer = setTimeout(() => resolve(''), OPENED_AFTER_MS);
  opener.on('error', () => resolve(`${command} is not installed`));
  opener.on('exit', code => resolve(code === 0 ? '' : `${command} ended with ${code}`));
  return promise.finally(() => clearTimeout(timer));
}
