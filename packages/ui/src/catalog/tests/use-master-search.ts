import type { MasterOffer } from '@orvane/contracts';
import { itemNames, sortExactNamesFirst } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { useEffect, useState } from 'react';
import { useNewestRequest } from '../../reading/use-newest-request.ts';
import { problemText } from '../../records/office-problems.ts';
import { TESTS_PROBLEMS } from '../catalog-problems.ts';

/** The search starts when the user hasn't typed for this time. */
const SEARCH_DELAY_MS = 250;

type Found = {
  /** The text that was searched for. It differs from the typed text while the next search is running. */
  sought: string;
  offers: readonly MasterOffer[];
  problem: string | null;
};

const NOTHING: Found = { sought: '', offers: [], problem: null };

/** Finds tests of the master catalog that match the text, and that the lab doesn't have yet. */
export function useMasterSearch(api: Pick<Bridge, 'searchMaster'>, words: string, maySearch: boolean): Found {
  const [found, setFound] = useState(NOTHING);
  const begin = useNewestRequest();
  useEffect(() => {
    const isNewest = begin();
    if (!maySearch || words === '') return setFound(NOTHING);
    const pause = setTimeout(async () => {
      try {
        const offers = await api.searchMaster(words);
        if (isNewest()) setFound({ sought: words, offers: sortExactNamesFirst(offers, words, itemNames), problem: null });
      } catch (error) {
        if (isNewest()) setFound({ sought: words, offers: [], problem: problemText(error, TESTS_PROBLEMS) });
      }
    }, SEARCH_DELAY_MS);
    return () => clearTimeout(pause);
  }, [api, words, maySearch, begin]);
  return found;
}
