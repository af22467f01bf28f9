import { existsSync, mkdirSync } from 'node:fs';
import { basename, dirname, join, parse } from 'node:path';
import { hasDisplay } from './browser.ts';
import type { OpenQuestion, SaveQuestion } from './desktop.ts';
import { findProgram, type ProgramResult, runProgram } from './programs.ts';

/** A program that shows file dialogs: its arguments, and how to recognise that the user cancelled. */
interface DialogProgram {
  command: string;
  save(question: SaveQuestion): string[];
  open(question: OpenQuestion): string[];
  isCancelled(result: ProgramResult): boolean;
}

const patterns = (extensions: readonly string[]) => extensions.map(extension => `*.${extension}`).join(' ');

const ZENITY: DialogProgram = {
  command: 'zenity',
  save: ({ proposedPath, label, extensions }) => [
    '--file-selection',
    '--save',
    '--confirm-overwrite',
    `--filename=${proposedPath}`,
    `--file-filter=${label} | ${patterns(extensions)}`,
  ],
  open: ({ label, extensions }) => ['--file-selection', `--file-filter=${label} | ${patterns(extensions)}`],
  // Zenity returns 1 if the user cancelled, but also if it can't show the dialog. In the second case, it prints an error.
  isCancelled: ({ code, errors }) => code === 1 && !/cannot open display/i.test(errors),
};

const KDIALOG: DialogProgram = {
  command: 'kdialog',
  save: ({ proposedPath, label, extensions }) => ['--getsavefilename', proposedPath, `${label} (${patterns(extensions)})`],
  open: ({ label, extensions }) => ['--getopenfilename', '.', `${label} (${patterns(extensions)})`],
  isCancelled: ({ code }) => code === 1,
};

/**
 * File names and other texts are passed as arguments, so that they can't become part of the script. The variables have long
 * names, because short ones such as "folder" are reserved words in AppleScript.
 */
const OSASCRIPT: DialogProgram = {
  command: 'osascript',
  save: ({ proposedPath }) => [
    '-e',
    'on run {startFolder, startName}',
    '-e',
    'POSIX path of (choose file name default name startName default location (POSIX file startFolder))',
    '-e',
    'end run',
    dirname(proposedPath),
    basename(proposedPath),
  ],
  open: ({ extensions }) => [
    '-e',
    'on run fileEndings',
    '-e',
    'POSIX path of (choose file of type fileEndings)',
    '-e',
    'end run',
    ...extensions,
  ],
  isCancelled: ({ errors }) => errors.includes('(-128)'),
};

/**
 * Builds the PowerShell command for a file dialog. The dialog belongs to an invisible window that stays on top, so that it
 * doesn't open behind the application's window. Windows may also hide the first window of a hidden program, so the dialog must
 * not be the first. The chosen path is printed as UTF-8 bytes, because the console's code page can't represent all languages.
 */
const windowsDialog = (kind: 'SaveFileDialog' | 'OpenFileDialog', filter: string, fileName = '') => [
  '-NoProfile',
  '-STA',
  '-Command',
  `& { param($filter, $fileName) Add-Type -AssemblyName System.Windows.Forms; $dialog = New-Object System.Windows.Forms.${kind};` +
    ' $dialog.Filter = $filter; $dialog.FileName = $fileName; $owner = New-Object System.Windows.Forms.Form;' +
    ' $owner.TopMost = $true; $owner.ShowInTaskbar = $false; $owner.Opacity = 0; $owner.Show();' +
    " if ($dialog.ShowDialog($owner) -ne 'OK') { exit 2 }" +
    ' $name = [Text.Encoding]::UTF8.GetBytes($dialog.FileName);' +
    ' [Console]::OpenStandardOutput().Write($name, 0, $name.Length) }',
  quoteForPowerShell(filter),
  quoteForPowerShell(fileName),
];
const windowsFilter = ({ label, extensions }: OpenQuestion) => `${label}|${patterns(extensions).replaceAll(' ', ';')}`;

/**
 * Puts a text in single quotes for PowerShell, which reads everything after `-Command` as a script. Single quotes in the text are
 * doubled, also curly ones, because PowerShell accepts them too.
 */
function quoteForPowerShell(text: string): string {
  return `'${text.replaceAll(/['\u2018\u2019\u201a\u201b]/g, '$&$&')}'`;
}

const POWERSHELL: DialogProgram = {
  command: 'powershell.exe',
  // Only the file name is passed, because the dialog finds the Documents folder itself. The folder in `proposedPath` could be
  // wrong, because Documents is often in OneDrive.
  save: question => windowsDialog('SaveFileDialog', windowsFilter(question), basename(question.proposedPath)),
  open: question => windowsDialog('OpenFileDialog', windowsFilter(question)),
  isCancelled: ({ code }) => code === 2,
};

const DIALOGS: Partial<Record<NodeJS.Platform, readonly DialogProgram[]>> = {
  linux: [ZENITY, KDIALOG],
  darwin: [OSASCRIPT],
  win32: [POWERSHELL],
};

/** Asks the user where to save a file. Without a display, nobody can answer, so the file is saved under the proposed path. */
export async function showSaveDialog(question: SaveQuestion, end: AbortSignal): Promise<string | undefined> {
  try {
    return await ask(program => program.save(question), end);
  } catch (error) {
    if (hasDisplay()) throw error;
    return freePath(question.proposedPath);
  }
}
export const showOpenDialog = (question: OpenQuestion, end: AbortSignal) => ask(program => program.open(question), end);

/** Returns the proposed path, with a number added if the file exists. */
function freePath(proposedPath: string): string {
  const { dir, name, ext } = parse(proposedPath);
  mkdirSync(dir, { recursive: true });
  let path = proposedPath;
  for (let copy = 2; existsSync(path); copy++) path = join(dir, `${name} (${copy})${ext}`);
  return path;
}

async function ask(argumentsOf: (program: DialogProgram) => string[], end: AbortSignal): Promise<string | undefined> {
  if (end.aborted) return undefined;
  const programs = DIALOGS[process.platform] ?? [];
  const program = programs.find(({ command }) => findProgram([command]));
  if (!program) throw new Error(`No program that asks for files: install ${programs.map(({ command }) => command).join(' or ')}`);
  const result = await runProgram(program.command, argumentsOf(program), end);
  if (end.aborted || program.isCancelled(result)) return undefined;
  if (result.code !== 0) throw new Error(`${program.command} ended with ${result.code}`);
  return result.output.replace(/\r?\n$/, '') || undefined;
}
