/*
 * Lets the user search the master catalog and then enable one of the found tests. Whether the
 * search or the form is shown depends on `adding.offer`: picking a result sets it, and closing the
 * form clears it. The typed words, the picked offer and the list of tests found to be on already
 * all live in `adding`, which the parent passes in. The pane itself therefore holds no state for
 * them, and returning from the form brings back the same search words.
 */
import type { CatalogTest, MasterOffer } from '@orvane/contracts';
import {
  DataTable,
  DetailPane,
  IconButton,
  NothingFoundStatus,
  Notice,
  Pill,
  PillTabs,
  SearchField,
  Section,
  SectionCards,
  type TableColumn,
} from '@orvane/ui-kit';
import { PowerIcon } from '../../look/action-icons.tsx';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { priceText } from '../price-text.ts';
import type { Sources } from '../sources/use-source-kit.ts';
import type { SourceBridge } from '../sources/vendors.ts';
import { EnableForm } from './enable-form.tsx';
import { ADD_MODES, type Adding, type AddMode } from './use-add-pane-state.ts';
import { useMasterSearch } from './use-master-search.ts';

/**
 * The record type demands a text for each `AddMode`, so a newly added mode doesn't compile until
 * it has its help text here.
 */
const ADD_HELP: Record<AddMode, string> = {
  'From the master catalog':
    'Turn on a test from the master catalog. It comes with its parameters and reference rules and receives the master’s updates. You set your price, and your copy can be changed.',
  'Our own test':
    'Make a test the master catalog does not have. You enter its parameters and reference rules yourself, and it receives no master updates.',
};

/**
 * A click on the tab that is already active is ignored, so `onChange` runs only for a real change
 * of mode.
 */
export const AddModeTabs = ({ mode, onChange }: { mode: AddMode; onChange: (mode: AddMode) => void }) => (
  <div className="grid justify-items-start gap-2">
    <PillTabs label="How to add" tabs={ADD_MODES} active={mode} onChange={next => next !== mode && onChange(next)} />
    <p className="text-small text-muted">{ADD_HELP[mode]}</p>
  </div>
);

/**
 * The wording names both reasons because tests that the lab already has are filtered out of the
 * results. An empty list alone doesn't tell which reason applies.
 */
const NOTHING_FOUND = 'No master test matches, or the lab has it already.';

const OFFER_COLUMNS: TableColumn<MasterOffer>[] = [
  {
    key: 'name',
    header: 'Master test',
    cell: ({ name }) => <b className="font-semibold">{name}</b>,
    text: ({ name }) => name,
    sortValue: ({ name }) => name,
  },
  {
    key: 'price',
    header: 'Suggested price',
    shortHeader: 'Suggested',
    align: 'end',
    width: '8rem',
    // The comparison is with null, so a suggested price of 0 is still shown as a price and not as
    // “None”.
    cell: ({ suggestedPricePaise: paise }) =>
      paise === null ? <span className="text-muted">None</span> : <span className="tabular-nums">{priceText(paise)}</span>,
    text: ({ suggestedPricePaise: paise }) => (paise === null ? 'No suggested price.' : priceText(paise)),
    // A missing price is passed on as null here, not as the word “None” that the cell shows.
    sortValue: ({ suggestedPricePaise }) => suggestedPricePaise,
  },
  { key: 'state', header: 'State', width: '7rem', cell: () => <Pill>Not on yet</Pill>, text: () => 'Not on yet' },
];

type AddPaneProps = {
  api: SourceBridge;
  sources: Sources;
  seesCosts: boolean;
  canChange: boolean;
  adding: Adding;
  /** Called if the lab already has the test that the user wants to add. */
  onAlreadyOn: () => void;
  onMode: (mode: AddMode) => void;
  /**
   * The new test is handed over together with `costRefusal`, so a problem with the cost can be
   * reported although the test itself was added.
   */
  onDone: (test: CatalogTest, costRefusal: unknown) => void;
  onDraft: ReportDraft;
  onFailure: (error: unknown) => void;
  /** Asks the user before unsaved text is lost. */
  guard: (go: () => void) => void;
};

/** Finds a test in the company's master catalog and adds it to the lab's tests. */
export function AddMasterTestPane(props: AddPaneProps) {
  const { api, canChange, adding, guard } = props;
  const { words, offer, alreadyOn } = adding;
  // The search uses the trimmed text, while the box keeps `words` as typed. Adding a space after
  // “hba1c” therefore doesn't change what is searched for, and the space doesn't vanish while the
  // user is typing.
  const sought = words.trim();
  const { offers, problem, ...found } = useMasterSearch(api, sought, canChange);
  // The results can still contain a test that turned out to be on already, so the ids collected in
  // `alreadyOn` are left out here. This also works without a new search.
  const notOnYet = offers.filter(({ id }) => !alreadyOn.includes(id));
  // `found.sought` is the text that the results belong to. If the user has typed “hba” but the
  // results are still those for “hb”, nothing is announced yet. A failed search doesn't count as
  // finding nothing either.
  const hasFoundNothing = found.sought === sought && problem === null && notOnYet.length === 0;
  return (
    <DetailPane title="Add test" facts="From the master catalog · not saved yet">
      <AddModeTabs mode="From the master catalog" onChange={props.onMode} />
      <SectionCards>
        {offer ? (
          <Section title={`Enable ${offer.name}`}>
            <EnableForm
              key={offer.id}
              offer={offer}
              api={api}
              sources={props.sources}
              seesCosts={props.seesCosts}
              onDone={props.onDone}
              onClose={() => guard(() => adding.set({ offer: null }))}
              onDraft={props.onDraft}
              onFailure={props.onFailure}
              onAlreadyOn={() => {
                // The id is added to a new array, so [a] becomes [a, b] and the test is missing
                // from the list when the user returns to the search. `offer` isn't cleared here,
                // so this step alone doesn't close the form.
                adding.set({ alreadyOn: [...alreadyOn, offer.id] });
                props.onAlreadyOn();
              }}
            />
          </Section>
        ) : (
          <Section title="Find in the master catalog">
            <div className="grid gap-3">
              <SearchField
                label="Search the master catalog"
                placeholder="Search by name or short code"
                size="md"
                autoFocus
                value={words}
                onChange={event => adding.set({ words: event.target.value })}
              />
              <NothingFoundStatus query={sought} text={hasFoundNothing ? NOTHING_FOUND : ''} />
              {problem && <Notice tone="problem">{problem}</Notice>}
              <DataTable
                label="Master tests not on yet"
                columns={OFFER_COLUMNS}
                rows={notOnYet}
                rowKey={({ id }) => id}
                rowLabel={({ name }) => `${name}, not on yet`}
                fill={false}
                empty={sought === '' ? 'Type a name or short code to search.' : NOTHING_FOUND}
                actions={one => (
                  <IconButton
                    icon={<PowerIcon />}
                    label="Enable"
                    name={`Enable ${one.name}`}
                    disabled={!canChange}
                    onClick={() => adding.set({ offer: one })}
                  />
                )}
              />
            </div>
          </Section>
        )}
      </SectionCards>
    </DetailPane>
  );
}
