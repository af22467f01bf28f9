/*
 * Tests how PDFs and table files leave and enter the application: saving through a dialog, opening
 * a table, sending to a WhatsApp chat, and clearing the folders that hold patients' documents. The
 * tests use real files below a temporary folder, while the desktop is a fake whose dialogs take
 * prepared answers from a queue. That desktop also records the questions it was asked and what it
 * showed or opened, so a test can check the order of these steps. Some tests run on one platform,
 * because file locks, pipes and file permissions differ between Windows and other systems.
 */
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  closeSync,
  constants,
  existsSync,
  mkdirSync,
  mkdtempSync,
  openSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import type { SaveQuestion } from '../../shell/index.ts';
import { prepareDocuments } from '../documents.ts';
import { MAX_TABLE_BYTES } from '../files/table-rows.ts';
import { clearDocumentFolders, clearOldFiles, outboxDir, printDir } from './document-folders.ts';
import { createDocumentOutput, type DocumentDesktop } from './document-output.ts';
import { documentFileName } from './file-name.ts';
import { chatUrl, whatsappMessage } from './whatsapp.ts';

const PDF = Buffer.from('%PDF-new');
/** The signal of a user who doesn't leave the computer. */
const STAYS = new AbortController().signal;

/**
 * Each test gets a new root, and `afterEach` deletes it with everything inside. Only `documents`
 * is created in advance, so tests can tell whether the code under test creates the other folders.
 */
let root: string;
let documents: string;
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'orvane-'));
  documents = join(root, 'Documents');
  mkdirSync(documents);
});
afterEach(() => rmSync(root, { recursive: true }));

const folders = () => ({ userData: join(root, 'data'), documents, temporary: join(root, 'tmp') });

/** A desktop whose save and open dialogs return these file names one after another. Undefined means cancelled. */
function outputOf(answers: (string | undefined)[] = []) {
  const questions: SaveQuestion[] = [];
  const done: string[] = [];
  // Both dialogs take from the same queue. When it is empty, the answer is undefined, so one
  // question more than a test expects counts as cancelled.
  const answer = () => {
    const name = answers.shift();
    return name && join(documents, name);
  };
  const desktop: DocumentDesktop = {
    folders: folders(),
    showPrintDialog: async () => 'not-shown',
    openPath: async () => '',
    showSaveDialog: async question => {
      questions.push(question);
      return answer();
    },
    showOpenDialog: async () => answer(),
    showInFolder: async path => void done.push(`show ${basename(path)}`),
    openLink: async url => void done.push(url),
  };
  return { output: createDocumentOutput(desktop, { info: () => {} }), desktop, questions, done };
}

const inDocuments = (name: string) => join(documents, name);

describe('saving', () => {
  // An extension is recognised in any case, so "Book.XLSX" stays as typed. A different one is kept
  // and the right one is added: "rates.txt" becomes "rates.txt.csv".
  it.each([
    ['R1.pdf', 'R1', 'R1.pdf', 'PDF'],
    ['Day book.XLSX', 'Book.XLSX', 'Book.XLSX', 'Excel workbook'],
    ['rates.csv', 'rates.txt', 'rates.txt.csv', 'CSV (comma separated)'],
  ])('%s, saved as %s, is written as %s', async (fileName, typed, written, label) => {
    const { output, questions } = outputOf([typed]);
    expect(await output.save(PDF, fileName, STAYS)).toBe(true);
    expect(questions).toMatchObject([{ proposedPath: inDocuments(fileName), label }]);
    expect(readFileSync(inDocuments(written))).toEqual(PDF);
  });

  it('replaces a file after the dialog has asked about it', async () => {
    // There is only one answer, so a second question would be cancelled and `save` would return
    // false.
    writeFileSync(inDocuments('R1.pdf'), 'old');
    expect(await outputOf(['R1.pdf']).output.save(PDF, 'R1.pdf', STAYS)).toBe(true);
    expect(readFileSync(inDocuments('R1.pdf'))).toEqual(PDF);
  });

  // The dialog asked about "R1", but the file to be replaced is "R1.pdf". The user hasn't agreed
  // to that yet, so a second dialog must propose the full name.
  it('asks again before replacing a file if the extension was added to the typed name', async () => {
    writeFileSync(inDocuments('R1.pdf'), 'old');
    const cancelled = outputOf(['R1', undefined]);
    expect(await cancelled.output.save(PDF, 'R2.pdf', STAYS)).toBe(false);
    expect(cancelled.questions[1]?.proposedPath).toBe(inDocuments('R1.pdf'));
    expect(readFileSync(inDocuments('R1.pdf'), 'utf8')).toBe('old');

    expect(await outputOf(['R1', 'R1.pdf']).output.save(PDF, 'R2.pdf', STAYS)).toBe(true);
    expect(readFileSync(inDocuments('R1.pdf'))).toEqual(PDF);
  });

  it('throws an error if the file can’t be written', async () => {
    await expect(outputOf(['missing/R1.pdf']).output.save(PDF, 'R1.pdf', STAYS)).rejects.toMatchObject({ code: 'ENOENT' });
  });

  it.runIf(process.platform === 'win32')('reports a file that another program has locked', async () => {
    const ALONE = 0x10000000;
    const held = openSync(inDocuments('R1.pdf'), constants.O_RDWR | constants.O_CREAT | ALONE);
    await expect(outputOf(['R1.pdf']).output.save(PDF, 'R1.pdf', STAYS)).rejects.toMatchObject({ code: 'FILE_IN_USE' });
    // Windows can't delete a file that is held like this, so it must be closed before `afterEach`
    // removes the folder.
    closeSync(held);
  });
});

it.runIf(process.platform !== 'win32')(
  'other users can’t read files saved in the user’s home folder, nor the file names in the outbox',
  async () => {
    // Makes `documents` the home folder, so that `lab`, next to it, lies outside. Each place is
    // tried with a typed and with an added extension.
    vi.stubEnv('HOME', documents);
    mkdirSync(join(root, 'lab'));
    const { output } = outputOf(['R1.pdf', 'R2', '../lab/R1.pdf', '../lab/R2']);
    for (let file = 0; file < 4; file++) await output.save(PDF, 'R1.pdf', STAYS);
    await output.whatsapp({ pdf: PDF, fileName: 'R1.pdf', phone: '919876543210', message: '' });
    vi.unstubAllEnvs();
    // The mask keeps the permissions of the group and of others. For example, 0o600 gives 0, so
    // others may do nothing, but 0o644 gives 0o044.
    const othersMay = (path: string) => (statSync(path).mode & 0o077) > 0;
    expect(['R1.pdf', 'R2.pdf', '../lab/R1.pdf', '../lab/R2.pdf'].map(name => othersMay(inDocuments(name)))).toEqual([
      false,
      false,
      true,
      true,
    ]);
    expect(othersMay(outboxDir(folders()))).toBe(false);
  },
);

describe('opening a table file', () => {
  it('returns the file’s name and bytes, or nothing if the dialog is cancelled', async () => {
    writeFileSync(inDocuments('prices.csv'), 'code,price');
    const { output } = outputOf(['prices.csv', undefined]);
    expect(await output.open(STAYS)).toEqual({ name: 'prices.csv', bytes: Buffer.from('code,price') });
    expect(await output.open(STAYS)).toBeNull();
  });

  it('never reads a file that is too large', async () => {
    writeFileSync(inDocuments('prices.xlsx'), 'x');
    // Extends the file with zeros to 6 MB, above the limit, without writing that much.
    truncateSync(inDocuments('prices.xlsx'), 6 * 1024 * 1024);
    const file = await outputOf(['prices.xlsx']).output.open(STAYS);
    expect(file?.bytes.length).toBe(MAX_TABLE_BYTES + 1);
    // The file starts with "x", so a zero here shows that its content wasn't read. The result is
    // just one byte longer than the limit, enough to be recognised as too large.
    expect(file?.bytes[0]).toBe(0);
  });

  it.runIf(process.platform !== 'win32')('refuses a pipe, which may never end', async () => {
    // Nothing writes to this pipe, so simply opening it for reading would wait forever.
    execFileSync('mkfifo', [inDocuments('pipe.csv')]);
    await expect(outputOf(['pipe.csv']).output.open(STAYS)).rejects.toMatchObject({ code: 'NOT_A_TABLE_FILE' });
  });
});

describe('sending on WhatsApp', () => {
  const send = { pdf: PDF, fileName: 'R1 Anna.pdf', phone: '919876543210', message: 'Report & more' };

  it('saves the file under a free name, shows it in its folder and opens the chat', async () => {
    const { output, done } = outputOf();
    // Two calls at the same time must not choose the same name. This works because the name is
    // checked and the file is written without a pause between them.
    await Promise.all([output.whatsapp(send), output.whatsapp(send)]);
    await output.whatsapp(send);
    expect(readdirSync(outboxDir(folders())).sort()).toEqual(['R1 Anna (2).pdf', 'R1 Anna (3).pdf', 'R1 Anna.pdf']);
    // The third call started after the others had finished, so the last two records are its own.
    // The "&" must be encoded, or it would end the text in the link.
    expect(done.slice(-2)).toEqual(['show R1 Anna (3).pdf', 'https://wa.me/919876543210?text=Report%20%26%20more']);
  });

  it.each(['9876543210', '+919876543210', '91 98765 43210', '919876543210?x', ''])('refuses the number %j', async phone => {
    const { output, done } = outputOf();
    await expect(output.whatsapp({ ...send, phone })).rejects.toMatchObject({ code: 'INVALID_PHONE' });
    // The number is checked first, so a refused one leaves neither a folder with a patient's file
    // nor an open chat.
    expect([existsSync(outboxDir(folders())), done]).toEqual([false, []]);
  });

  // These characters would change the link's path, fragment or query, so `chatUrl` checks the
  // number itself too.
  it.each(['../x', '1#', '1?x'])('creates no link for %j', phone => {
    expect(() => chatUrl(phone, 'x')).toThrow('Not a WhatsApp number.');
  });

  it('creates a valid link for a name with invalid characters or of any length', () => {
    // Half of a surrogate pair makes `encodeURIComponent` throw an error, so it must first become
    // the replacement character, %EF%BF%BD.
    expect(chatUrl('919876543210', 'Anna \ud83d')).toBe('https://wa.me/919876543210?text=Anna%20%EF%BF%BD');
    // Each of these letters takes three bytes, so nine characters in a link. Uncut, the text would
    // have nine million.
    expect(chatUrl('919876543210', 'അ'.repeat(1_000_000)).length).toBeLessThan(32_000);
  });

  it('says what is attached, with the lab’s name if there is one', () => {
    const sent = { patientName: 'Anna', patientInvoiceNumber: 'R1' };
    expect(whatsappMessage({ ...sent, labName: ' City Lab ', document: 'patient-invoice' })).toBe(
      'City Lab: invoice for Anna, invoice R1. The PDF is attached.',
    );
    expect(whatsappMessage({ ...sent, labName: ' ', document: 'patient-invoice-report' })).toBe(
      'Report for Anna, invoice R1. The PDF is attached.',
    );
  });
});

describe('the folders with patients’ documents', () => {
  const now = new Date('2026-11-08T09:00:00Z');
  const put = (dir: string, name: string, ageMs: number) => {
    mkdirSync(dir, { recursive: true });
    writeFileSync(join(dir, name), '');
    // The age is counted from the fixed `now`, which makes the limit exact to the millisecond.
    const changed = new Date(now.getTime() - ageMs);
    utimesSync(join(dir, name), changed, changed);
  };

  // A file of exactly 86,400,000 ms stays, because only a greater age counts as older. The folder
  // is dated 1970 and stays because it isn't a file.
  it('lose files older than a day, but no subfolders', () => {
    const dir = printDir(folders());
    put(dir, 'exactly a day.pdf', 86_400_000);
    put(dir, 'older.pdf', 86_400_001);
    mkdirSync(join(dir, 'folder'));
    utimesSync(join(dir, 'folder'), new Date(0), new Date(0));
    clearOldFiles(dir, now);
    expect(readdirSync(dir).sort()).toEqual(['exactly a day.pdf', 'folder']);
  });

  it('are both cleared at start-up, even if they don’t exist', () => {
    put(outboxDir(folders()), 'yesterday.pdf', 25 * 3_600_000);
    put(outboxDir(folders()), 'today.pdf', 23 * 3_600_000);
    clearDocumentFolders(folders(), now);
    expect(readdirSync(outboxDir(folders()))).toEqual(['today.pdf']);
    // Clearing must not create a missing folder, nor its parent.
    expect(existsSync(dirname(printDir(folders())))).toBe(false);
  });

  it('are both cleared again while the application is running', async () => {
    // Only these two are faked, so promises and file operations work as usual. The disk still
    // dates the files by the real clock, so moving `Date` by two days makes them look old.
    vi.useFakeTimers({ toFake: ['setInterval', 'Date'] });
    onTestFinished(() => void vi.useRealTimers());
    await prepareDocuments(outputOf().desktop, { info: () => {}, warn: () => {}, error: () => {} });
    // The files are created after `prepareDocuments` has finished, so clearing at start-up can't
    // be what deletes them.
    for (const dir of [outboxDir(folders()), printDir(folders())]) {
      mkdirSync(dir, { recursive: true });
      writeFileSync(join(dir, 'report.pdf'), '');
    }
    vi.advanceTimersByTime(2 * 86_400_000);
    expect([...readdirSync(outboxDir(folders())), ...readdirSync(printDir(folders()))]).toEqual([]);
  });

  it.runIf(process.platform === 'win32')('keep an old file that another program has locked', async () => {
    const dir = join(root, 'അമ്മു');
    mkdirSync(dir);
    // Windows doesn't delete a program's file while the program is running.
    writeFileSync(join(dir, 'old.pdf'), readFileSync(process.execPath));
    utimesSync(join(dir, 'old.pdf'), new Date(0), new Date(0));
    const holder = spawn(join(dir, 'old.pdf'), ['--eval', 'setInterval(() => {}, 1000)']);
    await once(holder, 'spawn');
    // Must not throw an error, because one locked file must not stop the clearing of others.
    clearOldFiles(dir, now);
    expect(readdirSync(dir)).toEqual(['old.pdf']);
    holder.kill();
    // The lock lasts until the program has ended, and `afterEach` could not delete the folder
    // before that.
    await once(holder, 'exit');
  });
});

// Quotes, dots and slashes are removed and repeated spaces become one, but Malayalam vowel signs
// stay. If nothing is left, the name is "document". The last name is cut to 80 characters with its
// extension: 3 for "R1 ", 73 letters and 4 for ".pdf".
it.each([
  ['R1-081126-1432-007', 'Anna  "J." O\'Neil/../', 'R1-081126-1432-007 Anna J ONeil.pdf'],
  ['R1', 'മേരി തോമസ്', 'R1 മേരി തോമസ്.pdf'],
  ['', '...', 'document.pdf'],
  ['R1', 'a'.repeat(200), `R1 ${'a'.repeat(73)}.pdf`],
])('an invoice with the number %s of the patient %s is saved under a safe name', (number, name, fileName) => {
  expect(documentFileName(number, name)).toBe(fileName);
});
