import './page.css';
import { createRoot } from 'react-dom/client';
import { Buttons } from './chapters/buttons.tsx';

createRoot(document.getElementById('page') as HTMLElement).render(<Buttons />);
