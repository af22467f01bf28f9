import { spawn } from 'node:child_process';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';

type Call = [command: string, ...args: string[]];

/** Opens a file or an address with the application that the person has chosen for it. */
const OPENERS: Partial<Record<NodeJS.Platform, (target: string) => Call>> = {
  darwin: target => ['open', target],
  win32: target => ['rundll32.exe', 'url.dll,FileProtocolHandler', target],
};
const openWith = (target: string): Call => OPENERS[process.platform]?.(target) ?? ['xdg-open', target];

/** Shows a file, selected, in the file manager. */
const FILE_MANAGERS: Partial<Record<NodeJS.Platform, (path: string) => Call>> = {
  darwin: path => ['open', '-R', path],
  // Two arguments: quoted as one, for a blank in the path, Explorer would open another folder.
  win32: path => ['explorer.exe', '/select,', path],
};
const showWithFileManager = (path: string): Call => [
  'dbus-send',
  '--session',
  '--print-reply',
  '--dest=org.freedesktop.FileManager1',
  '/org/freedesktop/FileManager1',
  'org.freedesktop.FileManager1.ShowItems',
  // A comma would part the list.
  `array:string:${pathToFileURL(path).href.replaceAll(',', '%2C')}`,
  'string:',
];

/** Answers an empty text, or what went wrong. */
export async function openPath(path: string): Promise<string> {
  return problemOf(openWith(path));
}

export async function openLink(url: string): Promise<void> {
  if (!/^https?:$/.test(new URL(url).protocol)) throw new Error('Only web addresses are opened in the browser');
  const problem = await problemOf(openWith(url));
  if (problem) throw new Error(problem);
}

export async function showInFolder(path: string): Promise<void> {
  const call = (FILE_MANAGERS[process.platform] ?? showWithFileManager)(path);
  const problem = await problemOf(call);
  // Explorer answers 1 also when all went well.
  if (!problem || process.platform === 'win32') return;
  // A desktop whose file manager can't select a file can still show its folder.
  const folderProblem = await openPath(dirname(path));
  if (folderProblem) throw new Error(folderProblem);
}

/** Some openers stay for as long as the application they started; one that runs after this wait has done its work. */
const OPENED_AFTER_MS = 3000;

/** On its own, so that what it opened outlives us. */
function problemOf([command, ...args]: Call): Promise<string> {
  const { promise, resolve } = Promise.withResolvers<string>();
  const opener = spawn(command, args, { detached: true, stdio: 'ignore' });
  opener.unref();
  const timer = setTimeout(() => resolve(''), OPENED_AFTER_MS);
  opener.on('error', () => resolve(`${command} is not installed`));
  opener.on('exit', code => resolve(code === 0 ? '' : `${command} ended with ${code}`));
  return promise.finally(() => clearTimeout(timer));
}
