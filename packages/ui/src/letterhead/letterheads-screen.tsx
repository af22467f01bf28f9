/*
 * Shows the letterheads in a list, with the open one's card, preview and details, and replaces the
 * whole page with the designer while one is being edited. A single read loads the settings, the
 * list and the details, and it is repeated after changes. The filter and the search words narrow
 * the list, and a hook picks the open letterhead from the result. Changes, copies and new
 * letterheads go through the bridge, and a copy or a new letterhead comes back as an id that can
 * be opened in the designer. The state `designing` holds the id being edited, or null for the
 * list.
 */
import type { LetterheadDetail, LetterheadSummary } from '@orvane/contracts';
import { sortExactNamesFirst } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import {
  FilterPills,
  Mailbox,
  type MailboxHandle,
  type MailboxItem,
  Notice,
  Page,
  Pill,
  useLatest,
  useRememberOpenRow,
} from '@orvane/ui-kit';
import { useEffect, useRef, useState } from 'react';
import { useFocusKeepingProps } from '../keys/use-focus-keeping-props.ts';
import type { ShellLink } from '../menu/shell-link.ts';
import { ListFilters } from '../records/list-filters.tsx';
import { LoadProblem } from '../records/load-problem.tsx';
import { ServerList } from '../records/server-list.tsx';
import { useAdminData } from '../records/use-admin-data.ts';
import { useSelectedOrFirstRecord } from '../records/use-selected-or-first-record.ts';
import { count } from '../words/count.ts';
import { Designer } from './editor/designer.tsx';
import { LetterheadCard, LetterheadPreview } from './letterhead-card.tsx';
import { LetterheadDetailsPanel } from './letterhead-details-panel.tsx';
import { emptyWords, type FilterId, filterPills, rowDetail, shownLetterheads, sortForOpening } from './letterhead-list.ts';
import { FONTS_FAILED, LETTERHEAD_PROBLEMS } from './letterhead-problems.ts';
import { NewLetterheadDialog } from './new-letterhead.tsx';
import { useLetterheadChanges } from './use-letterhead-changes.ts';
import { useLetterheadMeasure } from './use-letterhead-measure.ts';
import { usePictureUrls } from './use-picture-urls.ts';

type LetterheadsScreenProps = { api: Bridge; loggedInOffline: boolean; shell: ShellLink };

/**
 * Reads in two steps, because the details can be requested only when the list has given the ids.
 * For four letterheads that makes 2 + 4 = 6 requests. If one of them fails, the whole read fails,
 * so the screen doesn't get a list with some details missing.
 */
async function readLibrary(api: Bridge) {
  const [settings, { letterheads }] = await Promise.all([api.getSettings(), api.listLetterheads()]);
  const details = await Promise.all(letterheads.map(({ id }) => api.getLetterhead(id)));
  return { settings, letterheads, details: new Map<string, LetterheadDetail>(details.map(detail => [detail.id, detail])) };
}

/**
 * The screen for the lab's letterheads. For each letterhead, it shows the draft, the versions, and the documents that are printed
 * on it.
 */
export function LetterheadsScreen({ api, loggedInOffline, shell }: LetterheadsScreenProps) {
  const read = useAdminData(shell, loggedInOffline, () => readLibrary(api), LETTERHEAD_PROBLEMS);
  const { data, canChange, reload, noteFailure } = read;
  // Until the first read has succeeded there is no data, and the hooks below work with an empty
  // list.
  const { letterheads = [] } = data ?? {};
  const fonts = useLetterheadMeasure();
  const pictureUrl = usePictureUrls(api, data?.settings.logo ?? null);

  const [filter, setFilter] = useState<FilterId>('all');
  const [words, setWords] = useState('');
  const [designing, design] = useState<string | null>(null);
  useRememberOpenRow(designing);
  const [isAsking, ask] = useState(false);
  const shown = shownLetterheads(letterheads, filter, words);
  // This order decides which letterhead opens, while the rows keep the order of `shown`. For the
  // search “Kayal”, a letterhead with exactly that name comes before “Kayal, main”, even if its
  // row is lower down.
  const closest = sortExactNamesFirst(sortForOpening(shown), words, ({ name }) => [name]);
  const { open, choose, stayAt, onSearch } = useSelectedOrFirstRecord(letterheads, closest, words, shown);

  /**
   * The id of the letterhead on screen. Null while a letterhead is being edited, or while the dialog for a new letterhead is
   * open.
   */
  const lookedAt = useLatest(designing === null && !isAsking ? open?.id : null);

  function designOne(id: string) {
    // The id is kept as the selection too, so that the same letterhead is open when the designer
    // closes. A letterhead that was just made may not be in `letterheads` yet.
    stayAt(id);
    design(id);
  }
  const changes = useLetterheadChanges({
    api,
    letterheads,
    // A change can take the letterhead out of the current filter. For example, a draft that is put
    // in use no longer belongs under “Drafts”, but its uses still have to be ticked.
    onChange: () => open && stayAt(open.id),
    reload,
    onFailure: noteFailure,
    // The copy may arrive long after the button was pressed. It opens only if the letterhead it
    // was made from is still on screen at that moment. After a click on another row `current` is
    // another id, and with the dialog open it is null, so the user isn't pulled away.
    onCopied: (id, of) => lookedAt.current === of && designOne(id),
  });

  const kept = useFocusKeepingProps(changes.busy);
  // When the user returns from the letterhead designer, the list gets the focus.
  const list = useRef<MailboxHandle>(null);
  // Tells a return from the designer apart from the first render. `designing` is null in both
  // cases, and without this ref the list would take the focus as soon as the screen opens.
  const wasDesigning = useRef(false);
  useEffect(() => {
    // The ref still holds the value from the previous run here, so it must be read before the next
    // line overwrites it.
    if (wasDesigning.current && designing === null) list.current?.focusList();
    wasDesigning.current = designing !== null;
  }, [designing]);

  // The card and the side panel get the same props from here. If no letterhead is open, this is
  // empty and neither is drawn.
  const about = open && {
    letterhead: open,
    detail: data?.details.get(open.id),
    canChange,
    changes,
    onEdit: () => designOne(open.id),
  };
  // This return must stay below all the hooks, because React needs the same hooks in every render.
  // The list is unmounted meanwhile, but the filter and the search words are state of this
  // component and are still there afterwards.
  if (designing !== null) {
    return (
      <Designer
        key={designing}
        letterheadId={designing}
        api={api}
        lab={data?.settings.labDetails ?? null}
        logo={data?.settings.logo ?? null}
        measure={fonts.measure}
        fontsFailed={fonts.failed}
        onRetryFonts={fonts.retry}
        pictureUrl={pictureUrl}
        timeZone={data?.settings.timeZone ?? Intl.DateTimeFormat().resolvedOptions().timeZone}
        shell={shell}
        onBack={() => {
          design(null);
          // The designer may have saved a draft, so the data from before it opened can be out of
          // date.
          changes.readAgain();
        }}
      />
    );
  }
  return (
    <Page title="Letterheads">
      <ServerList
        read={read}
        loggedInOffline={loggedInOffline}
        what="Letterheads"
        notices={
          <>
            {loggedInOffline && (
              <Notice tone="problem">Letterheads need the internet to change. Log out and log in online.</Notice>
            )}
            <LoadProblem problem={fonts.failed ? FONTS_FAILED : null} onRetry={fonts.retry} />
          </>
        }
      >
        <Mailbox
          ref={list}
          label="Letterheads"
          items={shown.map(rowOf)}
          view={[words, filter]}
          selected={open?.id ?? null}
          onSelect={id => {
            choose(id);
            changes.forget();
          }}
          toolbar={
            <ListFilters
              label="Search letterheads"
              placeholder="Search by name"
              words={words}
              onWords={typed => {
                setWords(typed);
                onSearch();
              }}
            >
              <FilterPills
                label="Show"
                size="sm"
                items={filterPills(letterheads)}
                active={filter}
                onChange={id => {
                  // The filter must have a value, so when no pill is chosen the list shows “All”.
                  setFilter(id ?? 'all');
                  onSearch();
                }}
              />
            </ListFilters>
          }
          {...(canChange && { add: { label: 'New letterhead', onAdd: () => ask(true), place: 'list' as const } })}
          empty={emptyWords(letterheads, filter, words)}
          footer={count(shown.length, 'letterhead', 'letterheads')}
          nothingOpen="Choose a letterhead to see it (↑ ↓ moves)"
          slimSide
          side={about && <LetterheadDetailsPanel {...about} all={letterheads} onDraft={shell.reportDraft} />}
        >
          {about && (
            <div {...kept} className="grid gap-3">
              <LetterheadCard {...about} />
              <LetterheadPreview
                letterhead={about.letterhead}
                lab={data?.settings.labDetails ?? null}
                pictureUrl={pictureUrl}
                fonts={fonts}
              />
            </div>
          )}
        </Mailbox>
      </ServerList>
      {isAsking && (
        <NewLetterheadDialog
          api={api}
          letterheads={letterheads}
          onMade={id => {
            ask(false);
            // The designer needs only the id, so it can open before the new list has arrived. The
            // reload is still needed, or the list would lack the new letterhead when the user
            // returns.
            designOne(id);
            reload();
          }}
          onClose={() => ask(false)}
          onDraft={shell.reportDraft}
          onFailure={noteFailure}
        />
      )}
    </Page>
  );
}

/**
 * Being hidden outranks having a draft: a hidden letterhead with a draft gets only the pill
 * “Hidden”. With neither, the row has no pill.
 */
function rowOf(letterhead: LetterheadSummary): MailboxItem {
  const { id, name, hidden, hasDraft } = letterhead;
  return {
    id,
    label: name,
    title: name,
    detail: rowDetail(letterhead),
    muted: hidden,
    status: hidden ? <Pill>Hidden</Pill> : hasDraft && <Pill tone="late">Draft</Pill>,
  };
}
