import { PassThrough } from 'node:stream';
import { expect, it } from 'vitest';
import { Connection, Session } from './connection.ts';
import { PrintDialog } from './print-dialog.ts';

const LOADED = { name: 'getInitialSettings' };
const PRINTED = { name: 'doPrint', printer: 'LabPrinter' };

it.each([
  ['tells nothing, as in an unknown browser,', [], 'unclear'],
  ['is closed', [LOADED, { name: 'getPreview' }], 'cancelled'],
  ['prints', [LOADED, PRINTED, { name: 'dialogClose' }], 'printed'],
  ['is closed after the printer has refused the document', [LOADED, PRINTED, { name: 'refused' }], 'cancelled'],
  ['saves a PDF file', [LOADED, { name: 'doPrint', printer: 'Save as PDF' }], 'unclear'],
  ['is replaced by the system’s dialog', [LOADED, { name: 'showSystemDialog' }], 'system-dialog'],
])('a dialog that %s ends accordingly', async (_, told, ending) => {
  const fromBrowser = new PassThrough();
  const session = new Session(new Connection(new PassThrough(), fromBrowser));
  const dialog = new PrintDialog(session, 'frame');
  for (const message of told) {
    const params = { name: 'tellBackEnd', payload: JSON.stringify(message) };
    fromBrowser.write(`${JSON.stringify({ method: 'Runtime.bindingCalled', params })}\0`);
  }
  await new Promise(setImmediate);
  dialog.onClosed();
  expect(await dialog.ending).toBe(ending);
});
