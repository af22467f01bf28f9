import { createContext } from 'react';

/** The name of a record that couldn't open because saving the current record failed. Null if there is no such record. */
export const UnopenedRecordName = createContext<string | null>(null);
