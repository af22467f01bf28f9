/*
 * Connects the price list to the shared import hook and supplies the data for saving that list as
 * a file. The import shows its messages through `onProblem`, passes failed requests to
 * `noteFailure`, and calls `reload` once prices are applied.
 */
import type { Department } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { useMemo } from 'react';
import { currentLabDay } from '../../reading/lab-time-zone.ts';
import { TESTS_PROBLEMS } from '../catalog-problems.ts';
import { priceImport } from './price-import.tsx';
import { type ListFormat, priceListOut } from './price-list.ts';
import { useListImport } from './use-list-import.ts';

type PriceListInput = {
  api: Pick<Bridge, 'listCatalogTests' | 'openTableFile' | 'saveTableFile' | 'previewPrices' | 'applyPrices'>;
  departments: readonly Department[];
  reload: () => void;
  noteFailure: (error: unknown) => void;
  onProblem: (words: string | null) => void;
};

/** Saves the lab's prices as a spreadsheet file, and imports them from one. */
export function usePriceListFiles({ api, departments, reload, noteFailure, onProblem }: PriceListInput) {
  const list = useMemo(() => priceImport(api), [api]);
  const importing = useListImport({
    api,
    list,
    problems: TESTS_PROBLEMS,
    onProblem,
    onApplied: reload,
    onFailure: noteFailure,
  });
  return {
    importing,
    save: (format: ListFormat) =>
      importing.save(async () => {
        // This runs inside the callback, so the tests are requested anew for each save. If that
        // request fails, `importing.save` catches the error and shows it.
        const names = new Map(departments.map(({ code, name }) => [code, name]));
        return priceListOut(await api.listCatalogTests(), names, format, currentLabDay());
      }),
  };
}
