import { createContext } from 'react';

/** Names what should have opened once the form around was saved, and did not, since that was refused. */
export const Unopened = createContext<string | null>(null);
