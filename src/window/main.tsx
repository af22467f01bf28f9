import './window.css';
import type { Bridge } from '@orvane/requests';
import { App } from '@orvane/ui';
import { Presses } from '@orvane/ui-kit';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { stopBrowserKeys } from './browser-keys.ts';
import { keepBrowserMenuToText } from './browser-menu.ts';
import { keepUndoToTheBox } from './browser-undo.ts';
import { keepTextInItsBox } from './carried-text.ts';

/** The object for requests to the back end. The bridge script creates it before this script runs. */
declare const orvane: Bridge;

stopBrowserKeys();
keepBrowserMenuToText();
keepUndoToTheBox();
keepTextInItsBox();

createRoot(document.getElementById('root') as HTMLElement).render(
  <StrictMode>
    <Presses />
    <App api={orvane} />
  </StrictMode>,
);
