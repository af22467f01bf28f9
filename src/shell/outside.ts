import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import { runProgram } from './programs.ts';

type Call = [command: string, ...args: string[]];

/** Opens a file or an address with the application that the person has chosen for it. */
const OPENERS: Partial<Record<NodeJS.Platform, (target: string) => Call>> = {
  darwin: target => ['open', target],
  win32: target => ['rundll32.exe', 'url.dll,FileProtocolHandler', target],
};
const openWith = (target: string): Call => OPENERS[process.platform]?.(target) ?? ['xdg-open', target];

/** Shows a file, selected, in the file manager. */
const SHOWERS: Partial<Record<NodeJS.Platform, (path: string) => Call>> = {
  darwin: path => ['open', '-R', path],
  win32: path => ['explorer.exe', `/select,${path}`],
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
  const call = (SHOWERS[process.platform] ?? showWithFileManager)(path);
  // Explorer answers 1 also when all went well.
  if (process.platform === 'win32') return void runProgram(call[0], call.slice(1));
  if (!(await problemOf(call))) return;
  // A desktop whose file manager can't select a file can still show its folder.
  const problem = await openPath(dirname(path));
  if (problem) throw new Error(problem);
}

async function problemOf([command, ...args]: Call): Promise<string> {
  try {
    const { code } = await runProgram(command, args);
    return code === 0 ? '' : `${command} ended with ${code}`;
  } catch {
    return `${command} is not installed`;
  }
}
