import './window.css';
import { App } from '@orvane/ui';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import type { Bridge } from '../shared/index.ts';
import { keepBrowserMenuToText } from './browser-menu.ts';

/** Put here by the bridge script, before this one runs. */
declare const orvane: Bridge;

const isFind = ({ code, ctrlKey, metaKey, altKey }: KeyboardEvent) =>
  code === 'F3' || ((ctrlKey || metaKey) && !altKey && /^Key[FG]$/.test(code));

// The browser's own search would still show what the last person looked for once the screen is locked. It is stopped after all
// others heard the key: a screen that has it for itself passes by what was stopped before.
addEventListener(
  'keydown',
  event => {
    const stop = (heard: KeyboardEvent) => heard === event && heard.preventDefault();
    if (isFind(event)) addEventListener('keydown', stop, { once: true });
  },
  { capture: true },
);

keepBrowserMenuToText();

createRoot(document.getElementById('root') as HTMLElement).render(
  <StrictMode>
    <App api={orvane} />
  </StrictMode>,
);
