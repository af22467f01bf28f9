/*
 * Builds the frame that stays around the pages of one logged-in user and connects its parts.
 * Permissions and available screens give the menu. The menu, the polled reads and what the pages
 * report feed the navigation, whose `steps` the rail, header, working area, foot strip and leave
 * question share. Requests to refresh, close, log out or change lab go through `steps`, so that
 * the question about unsaved text can come first. Locking asks nothing and hands its caller a
 * function that tells whether text is lost.
 */
import type { LabChoice, SessionUser } from '@orvane/contracts';
import { hasPermission } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import type { PageChromeValue } from '@orvane/ui-kit';
import { useCallback, useContext, useLayoutEffect, useMemo, useState } from 'react';
import { ThisComputerContext } from '../access/this-computer.ts';
import { useInactivity } from '../access/use-inactivity.ts';
import { isAway } from '../menu/away.ts';
import { FLAGS, navFor } from '../menu/menu.ts';
import type { ScreenId } from '../menu/screen-table.ts';
import { findsInvoicesAtTop } from '../menu/top-search-rights.ts';
import { OngoingInvoiceDeliveriesProvider } from '../printing/invoices-out.tsx';
import { useLabTimeZone } from '../reading/lab-time-zone.ts';
import { blurFocusedField } from '../saving/blur-focused-field.ts';
import { OpenRows } from '../saving/open-rows.ts';
import { savesInterruptedBy } from '../saving/running-saves.ts';
import type { ReportDraft } from '../saving/unsaved-typing.ts';
import { SyncStatusBanner } from '../sync/sync-status-banner.tsx';
import { UpdateBanner } from '../sync/update-banner.tsx';
import { AwayNotice } from './away-notice.tsx';
import { FootStrip } from './foot-strip.tsx';
import { POLL_MS, WAITING_POLL_MS } from './frame-words.ts';
import { LeavePageQuestion } from './leave-page-question.tsx';
import { NewInvoiceRequests } from './new-invoice-requests.ts';
import { PinDialog } from './pin-dialog.tsx';
import type { Screens } from './screen-registry.tsx';
import { TopSearch } from './search/top-search.tsx';
import { ShellBar } from './shell-bar.tsx';
import { useShellLinks } from './shell-links.ts';
import { ShellRail } from './shell-rail.tsx';
import { useAskBeforeClosing } from './use-ask-before-closing.ts';
import { useFrameReads } from './use-frame-reads.ts';
import { useLabChange } from './use-lab-change.ts';
import { usePageNavigation } from './use-page-navigation.ts';
import { usePageReports } from './use-page-reports.ts';
import { type PatientView, useRecordOpening } from './use-record-opening.tsx';
import { useShellKeys } from './use-shell-keys.ts';
import { WorkingArea } from './working-area.tsx';

type AppShellProps = {
  api: Bridge;
  user: SessionUser;
  lockMinutes: number;
  /** The pages that can be opened. The menu leaves out all others. */
  screens: Screens;
  labels: Readonly<Record<ScreenId, string>>;
  manualRelease: boolean;
  labs: readonly LabChoice[];
  actingLabId: string | null;
  /** The id of the lab that this computer belongs to. */
  homeLabId: string | null;
  /** Reports whether any page has unsaved text. */
  onDraft: ReportDraft;
  /**
   * Called after the user has tried to switch to another lab, even if that failed. Resolves when the session has been reloaded.
   */
  onLabPicked: () => Promise<unknown>;
  /** Called when the application is locked. `hasDraft` returns whether unsaved text is lost. */
  onLock: (hasDraft: () => boolean) => void;
  /**
   * Handed to the navigation as `logOut`. The rail's button calls `steps.askToLogOut` instead, so
   * the user can still choose to stay.
   */
  onLogout: () => void;
  onPinSet: () => void;
  onSynced: () => void;
  /** Shows a patient's record in a dialog, for users without the patients page. */
  patientView?: PatientView | undefined;
  /**
   * In ms. If left out, `POLL_MS` (2000) applies here and `WAITING_POLL_MS` (60,000) for
   * `waitingPollMs`.
   */
  pollMs?: number;
  waitingPollMs?: number;
};

/** The frame around all pages for one logged-in user, with the menu, the search box and the status bar. */
export function AppShell(props: AppShellProps) {
  const { api, user, lockMinutes, screens, manualRelease, labs, actingLabId, homeLabId } = props;
  const { permissions } = user;
  const { refresh: refreshThisComputer } = useContext(ThisComputerContext);
  // Kept until an input changes, because `canOpenEntry` below is rebuilt with each new menu
  // object. A page missing from `screens` is reported to `navFor` as not available.
  const menu = useMemo(
    () => navFor(permissions, id => screens[id] !== undefined, { manualRelease }, screens.labs !== undefined),
    [permissions, screens, manualRelease],
  );

  // One value for the reads, the navigation, the rail and the notice, so that they agree on
  // whether another lab is shown.
  const away = isAway({ homeLabId, actingLabId });
  // Loads the lab's time zone early, because forms need it to fill in today's date.
  useLabTimeZone(api);
  const reads = useFrameReads({
    api,
    user,
    menu,
    manualRelease,
    actingLabId,
    away,
    // Refreshes the data about this computer first, if the context offers a way to do so, and then
    // tells the caller.
    onSynced() {
      refreshThisComputer?.();
      props.onSynced();
    },
    pollMs: props.pollMs ?? POLL_MS,
    waitingPollMs: props.waitingPollMs ?? WAITING_POLL_MS,
  });
  const reports = usePageReports(permissions);
  // State without a setter: the object is created on the first render and stays the same one while
  // the shell is mounted.
  const [wishes] = useState(() => new NewInvoiceRequests());
  // The staff id is read on the first render only. Another user therefore needs a newly mounted
  // shell, not just a changed `user` prop.
  const [openRows] = useState(() => new OpenRows(user.staffId));
  const { problem: labProblem, changeLab } = useLabChange(api, props.onLabPicked);
  const steps = usePageNavigation({
    menu,
    permissions,
    actingLabId,
    away,
    reports,
    wishes,
    openRows,
    readNow: reads.readNow,
    changeLab,
    logOut: props.onLogout,
  });
  // `shown` selects which of the reports in `told` the header and the foot strip use.
  // `opened.count` is the key of the search box, so a new count mounts a fresh box without the old
  // search text.
  const { shown, opened, askToOpen } = steps;
  // `told` is read while rendering. `typing` is a mutable object that `lock` reads at the moment
  // it needs the answer, without waiting for a render.
  const { told, typing } = reports;
  const { onDraft } = props;
  // Text typed in the PIN dialog isn't part of this value; `lock` checks it separately.
  const hasDraft = told.screen.hasDraft || told.counter.hasDraft;
  // A layout effect, so the caller knows of the draft before the browser paints. React takes what
  // `onDraft` returns as the cleanup, so it must return nothing or a function.
  useLayoutEffect(() => onDraft(hasDraft), [onDraft, hasDraft]);
  const { canOpenTarget, openTarget, patientDialog } = useRecordOpening({
    menu,
    permissions,
    askToOpen,
    patientView: props.patientView,
  });
  const links = useShellLinks(reports, wishes, {
    // The timeout lets the page send its own requests first, because the user is waiting for those.
    statusChanged: () => void setTimeout(reads.readNow),
    onSynced: reads.onSynced,
    // Opens the invoices page with the patient already passed along. Like other openings it goes
    // through `askToOpen`, so it may be held up by the leave question.
    openNewPatientInvoice: patient =>
      askToOpen({ group: 'front-desk', entry: 'invoices', screen: 'invoices', newInvoice: { patient } }),
    openTarget,
    canOpenTarget,
    openEntry: (group, entry, screen) => askToOpen({ group, entry, screen }),
    canOpenEntry: useCallback(
      (group, entry) => menu.groups.some(({ id, entries }) => id === group && entries.some(one => one.id === entry)),
      [menu],
    ),
  });

  // Shared by the inactivity timer, the keyboard shortcut and the button in the foot strip. The
  // field loses focus first, so that a save started directly by its blur handler can already be
  // among the saves collected next.
  function lock() {
    blurFocusedField();
    const saves = savesInterruptedBy('session');
    // Passes a function and not a finished answer. Typing and refusals are read when the caller
    // asks, so a collected save that is marked as refused after the lock began still counts as
    // lost text.
    props.onLock(() => typing.screen || typing.counter || typing.pin || saves.some(({ isRefused }) => isRefused));
  }
  useInactivity(lockMinutes, lock);
  useShellKeys({ lock, refresh: steps.askToRefresh, close: steps.askToClose });
  useAskBeforeClosing(steps);
  // The outer arrow is needed because React calls a function given to `useState` and keeps its
  // result. The inner function stays the same on every render and writes to the `typing` object of
  // the first one, without causing a render.
  const [reportPinTyping] = useState(() => (hasDraft: boolean) => {
    typing.pin = hasDraft;
  });
  const [setsPin, setSetsPin] = useState(false);

  // The setters of these slots are passed down as refs. Each slot is null on the first render;
  // once React has attached the element, the state change renders again and the pages can draw
  // into it.
  const [headerSlot, setHeaderSlot] = useState<HTMLElement | null>(null);
  const [backSlot, setBackSlot] = useState<HTMLElement | null>(null);
  const [keysSlot, setKeysSlot] = useState<HTMLElement | null>(null);
  const [backShown, setBackShown] = useState(false);
  // A new object is made only when one of the two elements changes. `setBackShown` needs no place
  // in the list, because React keeps state setters the same.
  const chrome = useMemo(
    (): PageChromeValue => ({ titleShown: false, headerSlot, backSlot, setBackShown, toolbarInSlot: false }),
    [headerSlot, backSlot],
  );
  // The menu group that holds the flags entry. It is undefined if this user's menu has no such
  // entry, and the sync banner then gets no `onOpenFlags`.
  const flags = menu.groups.find(({ entries }) => entries.some(({ id }) => id === FLAGS));
  return (
    // Without `relative` and `overflow-clip`, invisible text for screen readers could make the window scroll.
    <div className="relative flex h-screen overflow-clip">
      <ShellRail
        menu={menu}
        steps={steps}
        news={reads}
        user={user}
        labs={labs}
        actingLabId={actingLabId}
        away={away}
        onPickLab={steps.askForLab}
        onSetPin={() => setSetsPin(true)}
        onLogout={steps.askToLogOut}
      />
      {/* Scrolls only if the user's font is so large that the page would have no room left. */}
      <div className="flex min-w-0 flex-1 flex-col overflow-y-auto">
        <UpdateBanner api={api} />
        <ShellBar
          steps={steps}
          news={reads}
          backSlot={setBackSlot}
          backShown={backShown}
          headerSlot={setHeaderSlot}
          problem={labProblem}
          rowEnd={told[shown].rowEnd}
          search={
            menu.groups.length > 0 && (
              <TopSearch
                key={opened.count}
                api={api}
                canPatients={hasPermission(permissions, 'patients.read') && canOpenTarget('patient')}
                canPatientInvoices={findsInvoicesAtTop(permissions, { canOpenTarget })}
                groups={menu.groups}
                onChoose={openTarget}
                onOpenEntry={links.screen.openEntry}
              />
            )
          }
        />
        <OngoingInvoiceDeliveriesProvider>
          <WorkingArea
            steps={steps}
            news={reads}
            screens={screens}
            labels={props.labels}
            links={links}
            chrome={chrome}
            keysSlot={keysSlot}
            notice={away && <AwayNotice labs={labs} actingLabId={actingLabId} homeLabId={homeLabId} onGoBack={steps.askForLab} />}
          />
        </OngoingInvoiceDeliveriesProvider>
        <FootStrip
          keysSlot={setKeysSlot}
          onRefresh={steps.askToRefresh}
          onLock={lock}
          syncStatus={
            <SyncStatusBanner
              mode="strip"
              status={reads.status}
              unreadable={reads.unreadable || told[shown].readProblem}
              notSent={reads.notSent}
              onOpenFlags={flags && (() => askToOpen({ group: flags.id, entry: FLAGS }))}
            />
          }
        />
      </div>
      <LeavePageQuestion steps={steps} />
      <PinDialog
        api={api}
        open={setsPin}
        pinSet={user.pinSet}
        onClose={() => setSetsPin(false)}
        onPinSet={props.onPinSet}
        onDraft={reportPinTyping}
      />
      {patientDialog}
    </div>
  );
}
