import { createContext, type ReactNode, useContext } from 'react';
import type { MasterValues } from './master-values.ts';

type FromMaster = {
  values: MasterValues;
  /** The paths that the lab changed. */
  overridden: readonly string[];
};

/** What the open test took from the master catalog; null for a test of the lab's own. */
export const FromMasterContext = createContext<FromMaster | null>(null);

function asText(value: unknown): string {
  if (value === null || value === undefined) return '';
  return Array.isArray(value) ? value.join('; ') : String(value);
}

type MasterMarkProps = {
  path: string;
  /** Where the form shows the value in other words. */
  words?: (value: unknown) => string;
};

/** The master's value, beside a field in which the lab left it. */
export function MasterMark({ path, words = asText }: MasterMarkProps): ReactNode {
  const master = useContext(FromMasterContext);
  if (!master?.overridden.includes(path)) return null;
  return (
    <p className="mt-1 text-small wrap-anywhere text-muted">
      Changed from the master: {words(master.values.get(path)) || 'blank'}
    </p>
  );
}
