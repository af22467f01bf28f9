import type { CatalogTest } from '@orvane/contracts';
import { TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import { currentLabDay } from '../../reading/lab-time-zone.ts';
import { parseRupees } from '../../words/money-text.ts';
import { type MadeKind, SourceField } from './source-field.tsx';
import type { Sources } from './use-source-kit.ts';
import type { SourceBridge } from './vendors.ts';

type FirstPlaceInput = { api: SourceBridge; sources: Sources; seesCosts: boolean };

/** The form fields for who runs a new test (equipment or an outside lab), and what that costs the lab. */
export function useSourceAndCostFields({ api, sources, seesCosts }: FirstPlaceInput) {
  const [source, setSource] = useState('');
  const [cost, setCost] = useState('');
  const [making, setMaking] = useState<MadeKind | null>(null);
  const costPaise = parseRupees(cost);
  return {
    /** The chosen equipment or outside lab. An empty text means the first equipment of the user's own lab. */
    source,
    isTouched: source !== '' || cost !== '',
    isCostUnreadable: costPaise === null && cost.trim() !== '',
    /** Saves the typed cost after the new test has been added to the lab. The cost is valid from today. */
    async saveCost({ id, defaultSourceId }: CatalogTest) {
      if (costPaise === null) return;
      await api.addTestSourceRate({ testId: id, sourceId: defaultSourceId, costPaise, fromDay: currentLabDay(), note: null });
    },
    clear() {
      setSource('');
      setCost('');
    },
    fields: (
      <>
        <SourceField
          label="Runs on"
          value={source}
          kit={sources.kit}
          api={api}
          blankIsFirst
          onChange={setSource}
          onMake={setMaking}
        />
        {seesCosts && (
          <TextField
            label="Cost there (₹)"
            inputMode="decimal"
            placeholder="Optional"
            value={cost}
            onChange={event => setCost(event.target.value)}
          />
        )}
      </>
    ),
    /** What the user is adding: equipment or an outside lab. Null if neither. `makingForm` has the props for the form. */
    making,
    makingForm: {
      sources,
      api,
      seesCosts,
      onMade(choice: string) {
        setSource(choice);
        setMaking(null);
      },
      onCancel: () => setMaking(null),
    },
  };
}
