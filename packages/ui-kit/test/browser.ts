import { type Browser, chromium } from 'playwright-core';
import { findBrowser } from '../../../src/shell/browser.ts';

/**
 * Starts a browser in which screens are tested and measured: the given `program`, or else an installed Chromium, Chrome or Edge.
 */
export function launchBrowser(flags: string[] = [], program = findBrowser(process.env.ORVANE_BROWSER)): Promise<Browser> {
  if (!program) throw new Error('The screens are tried in Chromium, Chrome or Edge, and this computer has none of them.');
  // This flag makes date boxes show the day first, as in the application's window.
  const args = [...flags, '--enable-features=LangAttributeAwareFormControlUI'];
  if (process.getuid?.() === 0) args.push('--no-sandbox');
  return chromium.launch({ executablePath: program, args });
}
