import './page.css';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { KitPage } from './kit-page.tsx';

createRoot(document.getElementById('page') as HTMLElement).render(
  <StrictMode>
    <KitPage />
  </StrictMode>,
);
