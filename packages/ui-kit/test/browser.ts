import { type Browser, chromium } from 'playwright-core';
import { findBrowser } from '../../../src/shell/browser.ts';

/** Starts the browser in which screens are tried and measured. */
export function launchBrowser(...flags: string[]): Promise<Browser> {
  const executablePath = findBrowser(process.env.ORVANE_BROWSER);
  if (!executablePath) throw new Error('The screens are tried in Chromium, Chrome or Edge, and this computer has none of them.');
  // Date boxes with the day first, as in the application's window.
  flags.push('--enable-features=LangAttributeAwareFormControlUI');
  if (process.getuid?.() === 0) flags.push('--no-sandbox');
  return chromium.launch({ executablePath, args: flags });
}
