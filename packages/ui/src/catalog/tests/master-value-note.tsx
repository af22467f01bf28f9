import { createContext, type ReactNode, useContext } from 'react';
import type { MasterValues } from './master-values.ts';

type FromMaster = {
  values: MasterValues;
  /** The paths of the fields in which the lab has its own value instead of the master catalog's. */
  overridden: readonly string[];
};

/** The values that the master catalog has for the open test. Null for a test that the lab created itself. */
export const FromMasterContext = createContext<FromMaster | null>(null);

function asText(value: unknown): string {
  if (value === null || value === undefined) return '';
  return Array.isArray(value) ? value.join('; ') : String(value);
}

type MasterValueNoteProps = {
  path: string;
  /** Formats the value for display. By default, it is shown as plain text. */
  words?: (value: unknown) => string;
};

/** Shows the master catalog's value under a field that the lab has changed. */
export function MasterValueNote({ path, words = asText }: MasterValueNoteProps): ReactNode {
  const master = useContext(FromMasterContext);
  if (!master?.overridden.includes(path)) return null;
  return (
    <p className="mt-1 text-small wrap-anywhere text-muted">
      Changed from the master: {words(master.values.get(path)) || 'blank'}
    </p>
  );
}
