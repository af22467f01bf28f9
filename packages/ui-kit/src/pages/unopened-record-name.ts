import { createContext } from 'react';

/**
 * The name of the record that the user wanted to open, if it stayed closed because saving the current one failed. Otherwise null.
 */
export const UnopenedRecordName = createContext<string | null>(null);
