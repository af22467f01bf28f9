/*
 * Builds the Home page from the user's permissions. `homeBlocksFor` turns them into blocks, which
 * decide what is loaded and shown. `useHomeReads` loads the data, `buildNeedRows` turns it into
 * the rows of `NeedsYou`, and the figures for the user's own day go to `MyDayTiles` instead. The
 * setup checklist and the lab's figures get the API and load on their own.
 */
import { hasPermission } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Button, KeyBar, Notice, Page } from '@orvane/ui-kit';
import { type HomeBlocks, homeBlocksFor } from '../menu/home-blocks.ts';
import type { ShellLink } from '../menu/shell-link.ts';
import { LabToday } from './lab-today.tsx';
import { MyDayTiles } from './my-day-tiles.tsx';
import { buildNeedRows } from './needs.ts';
import { NeedsYou } from './needs-you.tsx';
import { ReadinessBlock } from './readiness-block.tsx';
import { useHomeReads } from './use-home-reads.ts';
import { isServerKind, loginOnlineText } from './waiting-items.ts';

type HomeScreenProps = {
  api: Bridge;
  permissions: readonly string[];
  staffId: string;
  manualRelease: boolean;
  loggedInOffline?: boolean;
  shell: ShellLink;
  now?: () => Date;
};

/**
 * Defined outside the component, so that the default for `now` is the same function on every
 * render.
 */
const clock = () => new Date();

const HOME_KEYS = [{ key: 'Ctrl+K', text: 'Search' }];

/** The Home page: tasks waiting for the user, and the numbers that the user may see. */
export function HomeScreen({ api, permissions, staffId, manualRelease, shell, ...props }: HomeScreenProps) {
  const { loggedInOffline = false, now = clock } = props;
  const blocks = homeBlocksFor(permissions, { manualRelease });
  // After an offline login, tasks that come from the server are removed here, before
  // `useHomeReads` gets the list, so they are neither requested nor shown as rows.
  const kinds = blocks.waiting.filter(kind => !loggedInOffline || !isServerKind(kind));
  const { myDay, ...reads } = useHomeReads({ blocks, kinds, api, shell, now });
  const needs = buildNeedRows(blocks, kinds, reads, { staffId, permissions }, shell);
  // The checklist is also left out after an offline login, even if the user may change the
  // settings.
  const setsUp = !loggedInOffline && hasPermission(permissions, 'lab-settings.manage');
  // Without this column, and without any rows, the page would be empty; only then do the login
  // notices below appear.
  const hasColumn = blocks.numbers !== null || setsUp;
  return (
    <Page title="Home" actions={blocks.start && <StartBlock start={blocks.start} shell={shell} />}>
      <div className="grid items-start gap-3 min-[1100px]:grid-cols-[minmax(0,1fr)_420px]">
        <NeedsYou needs={needs} shell={shell} />
        {hasColumn && (
          <div className="grid gap-3">
            {setsUp && <ReadinessBlock api={api} shell={shell} />}
            {blocks.numbers === 'lab' && <LabToday api={api} shell={shell} now={now} />}
            {blocks.numbers === 'mine' && <MyDayTiles block={myDay} />}
          </div>
        )}
        {/* After an offline login, tasks from the server can't be loaded. These notices explain why the page is empty. */}
        {needs.length === 0 && !hasColumn && blocks.waiting.map(kind => <Notice key={kind}>{loginOnlineText(kind)}</Notice>)}
      </div>
      <KeyBar label="Home keys" keys={HOME_KEYS} />
    </Page>
  );
}

/**
 * Each button needs two things: the block from the user's permissions, and the shell's
 * confirmation that the page can be opened. `openNewPatientInvoice` is wrapped in a function
 * because it takes an optional patient; passed directly as `onClick`, it would get the click event
 * as the patient.
 */
function StartBlock({ start, shell }: { start: NonNullable<HomeBlocks['start']>; shell: ShellLink }) {
  return (
    <div role="group" aria-label="Start" className="flex gap-2">
      {start.newPatient && shell.canOpenTarget('new-patient') && (
        <Button size="sm" onClick={() => shell.openTarget({ kind: 'new-patient' })}>
          New patient
        </Button>
      )}
      {start.newPatientInvoice && shell.canOpenEntry('front-desk', 'invoices') && (
        <Button size="sm" variant="primary" onClick={() => shell.openNewPatientInvoice()}>
          New invoice
        </Button>
      )}
    </div>
  );
}
