import './window.css';
import type { Bridge } from '@orvane/requests';
import { App } from '@orvane/ui';
import { PressGuard } from '@orvane/ui-kit';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { disableBrowserShortcuts } from './browser-keys.ts';
import { limitBrowserMenuToText } from './browser-menu.ts';
import { limitUndoToFocusedBox } from './browser-undo.ts';
import { preventDraggingAndWheelPaste } from './carried-text.ts';

/** The object for requests to the back end. The bridge script creates it before this script runs. */
declare const orvane: Bridge;

disableBrowserShortcuts();
limitBrowserMenuToText();
limitUndoToFocusedBox();
preventDraggingAndWheelPaste();

createRoot(document.getElementById('root') as HTMLElement).render(
  <StrictMode>
    <PressGuard />
    <App api={orvane} />
  </StrictMode>,
);
