import { existsSync, mkdirSync } from 'node:fs';
import { basename, dirname, join, parse } from 'node:path';
import { hasDisplay } from './browser.ts';
import type { OpenQuestion, SaveQuestion } from './desktop.ts';
import { findProgram, type ProgramResult, runProgram } from './programs.ts';

/** How one program asks for a file: its arguments, and the code with which it tells that the person cancelled. */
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
  // It answers 1 also when it can't show anything, but then says why.
  isCancelled: ({ code, errors }) => code === 1 && !/cannot open display/i.test(errors),
};

const KDIALOG: DialogProgram = {
  command: 'kdialog',
  save: ({ proposedPath, label, extensions }) => ['--getsavefilename', proposedPath, `${label} (${patterns(extensions)})`],
  open: ({ label, extensions }) => ['--getopenfilename', '.', `${label} (${patterns(extensions)})`],
  isCancelled: ({ code }) => code === 1,
};

/** The texts reach the script as arguments, never as part of it. Short names, such as "folder", are words of the language. */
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
 * The dialog belongs to an unseen form that stays on top; alone it could come up behind the window. The form also takes the fate
 * of a hidden program's first window, which the system may never show.
 *
 * The name leaves as UTF-8, byte by byte: written as text it would take the console's code page, which lacks most scripts.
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

/** Everything after -Command is read as script; between single quotes only a quote means anything. */
function quoteForPowerShell(text: string): string {
  return `'${text.replaceAll(/['\u2018\u2019\u201a\u201b]/g, '$&$&')}'`;
}

const POWERSHELL: DialogProgram = {
  command: 'powershell.exe',
  // The name alone: the dialog knows where Documents lie, which often is in OneDrive.
  save: question => windowsDialog('SaveFileDialog', windowsFilter(question), basename(question.proposedPath)),
  open: question => windowsDialog('OpenFileDialog', windowsFilter(question)),
  isCancelled: ({ code }) => code === 2,
};

const DIALOGS: Partial<Record<NodeJS.Platform, readonly DialogProgram[]>> = {
  linux: [ZENITY, KDIALOG],
  darwin: [OSASCRIPT],
  win32: [POWERSHELL],
};

/** Where nobody can be asked, since no display shows the window, the file goes to the place that would be proposed. */
export async function showSaveDialog(question: SaveQuestion, end: AbortSignal): Promise<string | undefined> {
  try {
    return await ask(program => program.save(question), end);
  } catch (error) {
    if (hasDisplay()) throw error;
    return freePath(question.proposedPath);
  }
}
export const showOpenDialog = (question: OpenQuestion, end: AbortSignal) => ask(program => program.open(question), end);

/** The same name, or the next one that no file has yet. */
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
