import './window.css';
import { App } from '@orvane/ui';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import type { Bridge } from '../shared/index.ts';

/** Put here by the bridge script, before this one runs. */
declare const orvane: Bridge;

// The browser's own search would still show what the last person looked for once the screen is locked.
addEventListener('keydown', event => {
  const isFind = event.code === 'F3' || ((event.ctrlKey || event.metaKey) && !event.altKey && /^Key[FG]$/.test(event.code));
  if (isFind) event.preventDefault();
});

createRoot(document.getElementById('root') as HTMLElement).render(
  <StrictMode>
    <App api={orvane} />
  </StrictMode>,
);
