/*
 * Starts the key measurement, then renders the kit's page in strict mode, with a `PressGuard`
 * mounted before it.
 */
import './page.css';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { PressGuard } from '../src/index.ts';
import { measureKeys } from './key-times.ts';
import { KitPage } from './kit-page.tsx';

measureKeys();

createRoot(document.getElementById('page') as HTMLElement).render(
  <StrictMode>
    <PressGuard />
    <KitPage />
  </StrictMode>,
);
