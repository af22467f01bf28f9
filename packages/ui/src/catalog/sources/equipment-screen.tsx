/*
 * Shows the lab's machines and tools as a searchable list, with the chosen piece beside it as a
 * form or, if it can't be changed, as plain facts. One read fetches equipment and tests together.
 * The view then narrows and sorts the equipment, and the selection hook decides from that which
 * piece is open. After a save, a move or an added test, `reload` repeats the read, so the list,
 * the card and the tests on the piece come from the same data. The parts further down keep no
 * state and draw what they are given.
 */
import type { Equipment } from '@orvane/contracts';
import { sortExactNamesFirst } from '@orvane/domain';
import type { Bridge, ListedCatalogTest } from '@orvane/requests';
import {
  DetailPane,
  Fact,
  Facts,
  Mailbox,
  type MailboxItem,
  Notice,
  Page,
  Pill,
  RecordCard,
  Section,
  SectionCards,
} from '@orvane/ui-kit';
import { type ReactNode, useMemo, useState } from 'react';
import type { ShellLink } from '../../menu/shell-link.ts';
import { currentLabDay } from '../../reading/lab-time-zone.ts';
import { useAnswer } from '../../reading/use-answer.ts';
import { ListFilters } from '../../records/list-filters.tsx';
import { HistoryButton } from '../../records/record-history.tsx';
import { ServerList } from '../../records/server-list.tsx';
import { useAdminData } from '../../records/use-admin-data.ts';
import { useFormSideColumn } from '../../records/use-form-side-column.tsx';
import { useListSelectionAndForm } from '../../records/use-list-selection-and-form.ts';
import { count } from '../../words/count.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { formatRupees } from '../../words/money-text.ts';
import { formatDay } from '../../words/time-text.ts';
import { AddTestHere } from './add-test-here.tsx';
import { EquipmentForm } from './equipment-form.tsx';
import {
  brandAndModel,
  type EquipmentView,
  findTestsRunByDefaultOn,
  hasEnded,
  KIND_WORDS,
  listedEquipment,
  matchesEquipmentFilter,
  SCREEN_PROBLEMS,
  SHOW_ITEMS,
  SORTS,
} from './equipment-list.ts';
import { RunsHere } from './runs-here.tsx';
import { categoryIdOf, loadSetupWithVendors, type SourceBridge, SUPPLIER_KEY, vendorMakingAs, vendorsIn } from './vendors.ts';

export type EquipmentScreenProps = {
  api: Bridge;
  loggedInOffline: boolean;
  shell: ShellLink;
  seesCosts: boolean;
  /** Whether the user may add a new vendor here, as the supplier of a machine or tool. */
  makesVendors: boolean;
  /**
   * Defaults to false, so tests can be moved or given a new default only if the caller allows it.
   */
  canEditTests?: boolean;
  /** Loads the history of a machine or tool. Null or missing if the user may not see histories. */
  audit?: Pick<Bridge, 'listAudit'> | null;
};

/** The screen for the machines and tools on which the lab runs its tests. */
export function EquipmentScreen(props: EquipmentScreenProps) {
  // The check is made here, before EquipmentList and its hooks exist, so an offline login sends no
  // requests from this screen.
  if (!props.loggedInOffline) return <EquipmentList {...props} />;
  return (
    <Page title="Equipment">
      <Notice tone="problem">
        Equipment is kept on the server. You logged in offline, so it can’t be shown or changed: log out and log in online.
      </Notice>
    </Page>
  );
}

/**
 * If the tests can't be read, `tests` is null and the equipment is still shown. If the equipment
 * can't be read, the whole read fails. Null is kept apart from an empty list, so that the card can
 * leave out the number of tests and not claim there are none.
 */
async function readEquipment(api: SourceBridge) {
  const [equipment, tests] = await Promise.all([api.listEquipment(), api.listCatalogTests().catch(() => null)]);
  return { equipment, tests };
}

/**
 * A constant, so that renders without tests pass on the same array and not a new one each time.
 */
const NO_TESTS: readonly ListedCatalogTest[] = [];

function EquipmentList(props: EquipmentScreenProps) {
  const { shell, seesCosts, makesVendors, canEditTests = false, audit } = props;
  // Kept between renders, because a new bridge object on each render would look like a changed
  // `api` to everything that receives it.
  const api = useMemo(() => vendorMakingAs(props.api, makesVendors), [props.api, makesVendors]);
  const read = useAdminData(shell, false, () => readEquipment(api), SCREEN_PROBLEMS);
  const { data, canChange, reload, noteFailure } = read;
  const equipment = data?.equipment ?? [];
  const tests = data?.tests ?? NO_TESTS;
  // The supplier of a piece of equipment is one of the vendors. Loading fails for users who aren't allowed to see vendors, so
  // they can't choose a supplier.
  const setup = useAnswer('vendors', () => loadSetupWithVendors(api)).answer;

  const [view, setView] = useState<EquipmentView>({ show: null, words: '', order: 'name' });
  /** The pane of a new piece that was just saved. It stays open until the next search, even if the list doesn't contain the piece. */
  const [madePane, setMadePane] = useState<string>();
  // Every change of search, filter or sorting goes through here, so a piece that was just saved
  // loses its exemption from the filter with the next change. It is then open only if the list
  // contains it or its form has unsaved text.
  function look(change: Partial<EquipmentView>) {
    setView(before => ({ ...before, ...change }));
    setMadePane(undefined);
  }
  // Contains the same objects as `equipment`, not copies. The check with `includes` below compares
  // objects by identity, so copies would make an open piece count as hidden.
  const listed = listedEquipment(equipment, view);
  const today = currentLabDay();

  // Only the selection uses this order, with exact matches of name or serial first. The visible
  // rows keep the order of `listed`, so typing a full serial doesn't reshuffle them.
  const closestFirst = sortExactNamesFirst(listed, view.words, ({ name, serial }) => [name, serial]);
  const records = useListSelectionAndForm({ shell, all: equipment, listed: closestFirst, search: view.words, reload });
  const { open: piece, pane, hasTyping } = records;
  // If the search or filter hides the open machine or tool, it is closed, unless its form has unsaved changes.
  const isHidden = piece !== null && !hasTyping && pane !== madePane && !listed.includes(piece);
  // For a new piece, `piece` is null while `pane` is set. It therefore never counts as hidden, and
  // its form stays open during a search.
  const isOpen = pane !== undefined && !isHidden;

  // A hidden piece is passed as null, so the side column doesn't belong to a piece that is no
  // longer shown.
  const { column, places, history } = useFormSideColumn({
    api,
    record: isHidden ? null : piece,
    seesHistory: Boolean(audit),
    data,
  });
  // Unsaved text keeps the form even when changes aren't possible, for example after the
  // connection was lost. Switching to the plain facts would throw the text away. If this is false,
  // `piece` can't be null, which PieceFacts needs.
  const takesForm = piece === null || canChange || hasTyping;

  // Built once and used in two places: after the form, or below the plain facts. The key is the
  // piece's id, so another piece starts with fresh state. Adding a test also requires that the
  // tests could be read, since the user chooses from them.
  const testsHere = piece && (
    <SectionCards>
      <RunsHere
        key={piece.id}
        api={api}
        equipment={piece}
        others={equipment}
        tests={tests}
        reading={data}
        seesCosts={seesCosts}
        canMove={canChange && canEditTests}
        shell={shell}
        onMoved={reload}
        onFailure={noteFailure}
      >
        {canChange && data?.tests && (canEditTests || seesCosts) && (
          <AddTestHere
            api={api}
            equipment={piece}
            tests={tests}
            canMakeDefault={canEditTests}
            addsCosts={seesCosts}
            problems={SCREEN_PROBLEMS}
            onAdded={reload}
            onDraft={records.onRecordDraft}
          />
        )}
      </RunsHere>
    </SectionCards>
  );

  return (
    <Page title="Equipment">
      <ServerList read={read} loggedInOffline={false} what="Equipment">
        <Mailbox
          {...records.rows}
          label="Equipment"
          items={listed.map(one => rowOf(one, tests, today))}
          view={view}
          selected={isHidden ? null : records.rows.selected}
          toolbar={
            <ListFilters
              label="Search equipment"
              placeholder="Search by name, brand or serial"
              words={view.words}
              onWords={words => look({ words })}
              show={{
                items: SHOW_ITEMS,
                // Counts all equipment, whatever the search or the active filter. With 5 pieces of
                // which 2 are retired, the numbers stay 3 and 2 while the user types.
                countOf: id => equipment.filter(one => matchesEquipmentFilter(one, id)).length,
                active: view.show,
                onChange: show => look({ show }),
              }}
            />
          }
          sort={{ value: view.order, options: SORTS, onChange: order => look({ order }) }}
          {...(canChange && records.adding('New equipment'))}
          empty={equipment.length === 0 ? 'No equipment yet. Add a machine or tool with New equipment.' : 'No equipment matches.'}
          footer={count(listed.length, 'piece', 'pieces')}
          nothingOpen="Choose a machine or tool to see it (↑ ↓ moves)"
          {...(isOpen && (takesForm || history?.open) && column)}
        >
          {isOpen && (
            <DetailPane
              key={pane}
              title={piece?.name ?? 'New equipment'}
              facts="Not saved yet"
              card={
                piece && (
                  <PieceCard
                    piece={piece}
                    runs={data?.tests ? findTestsRunByDefaultOn(piece, tests).length : null}
                    today={today}
                    steps={history && <HistoryButton {...history} />}
                  />
                )
              }
            >
              {takesForm ? (
                <EquipmentForm
                  api={api}
                  equipment={piece}
                  listed={equipment}
                  suppliers={vendorsIn(setup, SUPPLIER_KEY)}
                  supplierCategoryId={categoryIdOf(setup, SUPPLIER_KEY)}
                  seesCosts={seesCosts}
                  inPane
                  canChange={canChange}
                  after={testsHere}
                  {...records.formOf(reload, () => setMadePane(pane))}
                  onCancel={() => records.go(null)}
                  onFailure={noteFailure}
                  {...places}
                />
              ) : (
                <>
                  <SectionCards>
                    <PieceFacts piece={piece} seesCosts={seesCosts} today={today} />
                  </SectionCards>
                  {testsHere}
                </>
              )}
            </DetailPane>
          )}
        </Mailbox>
      </ServerList>
      {records.leaveQuestion}
    </Page>
  );
}

/**
 * A piece without brand and model shows its supplier after the kind, so that similar names can
 * still be told apart.
 */
function rowOf(piece: Equipment, tests: readonly ListedCatalogTest[], today: string): MailboxItem {
  const { id, name, kind, retired, vendorName } = piece;
  return {
    id,
    label: name,
    title: name,
    muted: retired,
    detail: joinWithDots(KIND_WORDS[kind], brandAndModel(piece) || vendorName),
    status: statusOf(piece, tests, today),
  };
}

/**
 * A piece in use is marked only if its warranty has ended. For a retired piece the warranty no
 * longer matters, and the mark tells whether active tests still run on it.
 */
function statusOf(piece: Equipment, tests: readonly ListedCatalogTest[], today: string): ReactNode {
  if (!piece.retired) return hasEnded(piece, today) ? <Pill tone="late">Warranty ended</Pill> : undefined;
  // Inactive tests are left out here, but the number on the card includes them. A retired piece
  // with 2 tests, both inactive, therefore gets the plain mark while its card counts 2.
  const codes = findTestsRunByDefaultOn(piece, tests)
    .filter(({ active }) => active)
    .map(({ content }) => content.shortCode)
    .sort();
  // Also reached if the user may not see tests, because the list of tests is then empty.
  if (codes.length === 0) return <Pill>Retired</Pill>;
  return (
    <span title={`Tests still run here by default: ${codes.join(', ')}`}>
      <Pill tone="late">Retired</Pill>
    </span>
  );
}

type PieceCardProps = {
  piece: Equipment;
  /** The number of tests that run on this machine or tool by default, or null if the user may not see tests. */
  runs: number | null;
  today: string;
  steps: ReactNode;
};

/**
 * If `runs` is null, the fact is left out completely. Zero is a real answer and is shown.
 */
function PieceCard({ piece, runs, today, steps }: PieceCardProps) {
  const { name, kind, serial, retired, warrantyUntil } = piece;
  const line = joinWithDots(brandAndModel(piece), serial && `Serial ${serial}`, retired && 'Retired');
  // The last day still counts: with a warranty until 2026-02-04, the card says 'Until' on that day
  // and 'Ended' from 2026-02-05.
  const warranty = warrantyUntil ? `${hasEnded(piece, today) ? 'Ended' : 'Until'} ${formatDay(warrantyUntil)}` : 'None';
  return (
    <RecordCard
      label="Equipment card"
      title={name}
      aside={KIND_WORDS[kind]}
      line={line || 'No brand or serial yet'}
      facts={[
        ...(runs === null ? [] : [{ label: 'Runs by default', value: count(runs, 'test', 'tests') }]),
        { label: 'Warranty', value: warranty },
      ]}
      actions={steps}
    />
  );
}

/**
 * The price is passed as false if the user may not see costs or none is stored. The comparison
 * with null matters, because a price of 0 would be lost in a plain truth check.
 */
function PieceFacts({ piece, seesCosts, today }: { piece: Equipment; seesCosts: boolean; today: string }) {
  const { serial, purchasedOn, purchasePricePaise, warrantyUntil, vendorName, notes } = piece;
  return (
    <Section title="Details">
      <Facts>
        <Fact label="Serial number" value={serial} />
        <Fact label="Bought on" value={purchasedOn && formatDay(purchasedOn)} />
        <Fact label="Price paid" value={seesCosts && purchasePricePaise !== null && formatRupees(purchasePricePaise)} />
        <Fact
          label="Warranty until"
          value={warrantyUntil && `${formatDay(warrantyUntil)}${hasEnded(piece, today) ? ' (ended)' : ''}`}
        />
        <Fact label="Supplier" value={vendorName} />
        <Fact label="Notes" value={notes} />
      </Facts>
    </Section>
  );
}
