import { isFocusLost, useLatest } from '@orvane/ui-kit';
import { useState } from 'react';
import { flushSync } from 'react-dom';
import type { Menu } from '../menu/menu.ts';
import { makesInvoices, SCREEN_LABELS, type ScreenId } from '../menu/screen-table.ts';
import type { OpenTarget, PickedPatient } from '../menu/shell-link.ts';
import { blurFocusedField } from '../saving/blur-focused-field.ts';
import type { OpenRows } from '../saving/open-rows.ts';
import { discardRefusedSaves, finishSaves, type SaveScope, savesInterruptedBy } from '../saving/running-saves.ts';
import { useLeaveAfterSaves } from '../saving/use-leave-after-saves.ts';
import {
  type Destination,
  findClosestPlace,
  findCurrentOrStartPlace,
  isSamePlace,
  NOWHERE_YET,
  type Place,
  visit,
} from './navigation.ts';
import type { NewInvoiceRequests } from './new-invoice-requests.ts';
import { placeOfTarget, rowOfTarget } from './open-targets.ts';
import type { Holder, Reports } from './use-page-reports.ts';

/** A page to open, with the record or the new invoice to show there. */
export type Opening = Destination & { target?: OpenTarget | undefined; newInvoice?: { patient: PickedPatient | undefined } };

/**
 * An action that leaves or refreshes the open page. `close` closes the window. If unsaved text would be lost, the user is asked
 * first.
 */
type Step = ({ to: 'place' } & Opening) | { to: 'refresh' } | { to: 'lab'; labId: string } | { to: 'logout' } | { to: 'close' };

type StepsInput = {
  menu: Menu;
  permissions: readonly string[];
  actingLabId: string | null;
  /** Whether the user is working at another lab than this computer's own. */
  away: boolean;
  reports: Reports;
  wishes: NewInvoiceRequests;
  openRows: OpenRows;
  /** Reloads the data shown around the open page: the sync status and the numbers of waiting tasks. */
  readNow: () => void;
  /**
   * Switches to another lab, and resolves to true if that succeeded. `onChanged` is called after the switch, but before the open
   * page can close.
   */
  changeLab: (labId: string, onChanged: () => void) => Promise<boolean>;
  logOut: () => void;
};

/** Manages which page is open, and all actions that leave it. */
export function usePageNavigation(input: StepsInput) {
  const { menu, permissions, actingLabId, away, reports, wishes, openRows, readNow, changeLab, logOut } = input;
  const { typing, tell } = reports;
  // The start page counts as opened by the user. Otherwise, a new permission could replace it by another start page.
  const [visited, setVisited] = useState(() => {
    const start = findCurrentOrStartPlace(menu, NOWHERE_YET);
    return start ? visit(NOWHERE_YET, start) : NOWHERE_YET;
  });
  const [opened, setOpened] = useState<{ target: OpenTarget | undefined; count: number }>({ target: undefined, count: 0 });
  /**
   * These numbers are part of the pages' React keys, so a new number resets a page. `counter` stands for the invoices page (the
   * front desk's counter), `screen` for any other page.
   */
  const [renewals, setRenewals] = useState<Record<Holder, number>>({ screen: 0, counter: 0 });
  const [keepsCounter, setKeepsCounter] = useState(false);
  /**
   * How many times the user has selected the page that was already open, for example in the menu. A change of this number lets
   * the page take the focus.
   */
  const [returns, setReturns] = useState(0);
  const [asked, setAsked] = useState<Step | null>(null);
  const [isChangingLab, setChangingLab] = useState(false);
  // This object is changed directly and has no setter, because nothing needs to render again when it changes.
  const [closing] = useState({ isConfirmed: false });

  const place = findCurrentOrStartPlace(menu, visited);
  const counterShows = place?.screen === 'invoices' && makesInvoices(permissions);
  if (counterShows && !keepsCounter) setKeepsCounter(true);
  const shown: Holder = counterShows ? 'counter' : 'screen';
  const counterIsKept = keepsCounter && makesInvoices(permissions) && placeOfTarget(menu, 'patient-invoice') !== null;
  const screenKey = place && screenKeyOf(place, opened.count, renewals.screen, away ? actingLabId : null);

  /** Whether unsaved text was lost without any action by the user, for example because their login ended at another lab. */
  const [hasLostTyping, setLostTyping] = useState(false);
  const [before, setBefore] = useState({ screenKey, counterIsKept });
  if (before.screenKey !== screenKey || before.counterIsKept !== counterIsKept) {
    setBefore({ screenKey, counterIsKept });
    // `typing` says whether the page contained unsaved text. If the user closed the page themselves, `typing` has already been
    // reset, so the text doesn't count as lost. Text that is being saved isn't lost either.
    const isLost =
      (before.screenKey !== screenKey && typing.screen) || (before.counterIsKept && !counterIsKept && typing.counter);
    if (isLost && savesInterruptedBy('session').length === 0) setLostTyping(true);
  }

  const openRowOf = (screen: ScreenId) => openRows.at(away ? actingLabId : null, screen);

  const { goOn, isWaiting } = useLeaveAfterSaves<Step>({
    leaves,
    mustAsk: (step, isSaving) => isSaving || losesTyping(step),
    go: take,
    ask: setAsked,
  });

  /** Runs an action that has a shortcut key. The current field loses the focus first, so that its value is saved. */
  function askFromField(step: Step) {
    const field = blurFocusedField();
    // The next step may open a dialog, which later returns the focus to the element that had it before. So the field gets the
    // focus first.
    if (losesTyping(step) || savesInterruptedBy(leaves(step)).length > 0) field?.focus();
    goOn(step);
  }

  /** Opens a page, if the menu contains it. If the page is already open, it stays open and isn't reset. */
  function askToOpen(opening: Opening) {
    const next = findClosestPlace(menu, visited, opening);
    if (!place || !next) return;
    if (opening.target || !isSamePlace(next, place)) return goOn({ to: 'place', ...opening });
    setReturns(count => count + 1);
    passOn(opening);
  }

  /**
   * Returns the pages that would lose unsaved text through this action. A refresh only affects the open page. If another page is
   * opened (`place`), the invoices page (`counter`) stays mounted and keeps its text.
   */
  function typingLostBy({ to }: Step): readonly Holder[] {
    const ended: readonly Holder[] = to === 'place' ? ['screen'] : to === 'refresh' ? [shown] : ['screen', 'counter'];
    return ended.filter(holder => typing[holder]);
  }
  function losesTyping(step: Step): boolean {
    return typingLostBy(step).length > 0;
  }
  /** The invoices page stays mounted while another page is open, so opening one doesn't interrupt the save of an invoice. */
  function leaves({ to }: Step): SaveScope {
    return to === 'place' || (to === 'refresh' && shown === 'screen') ? 'screen' : 'session';
  }

  function take(step: Step) {
    if (step.to === 'place') open(step);
    else if (step.to === 'refresh') refresh();
    else if (step.to === 'lab') goToLab(step.labId);
    else end(step.to);
  }

  function open(opening: Opening) {
    const next = findClosestPlace(menu, visited, opening);
    if (!next) return;
    typing.screen = false;
    tell('screen', { readProblem: false });
    setLostTyping(false);
    setVisited(before => visit(before, next));
    // Copies the target, because a page that is already open only reacts to a new object. So the same record can be opened again.
    const target = opening.target && { ...opening.target };
    // Forgets the row that was open before. Otherwise it would be shown if the requested record isn't found.
    if (target && rowOfTarget(target) !== null) openRowOf(next.screen).note(null);
    setOpened(({ count }) => ({ target, count: target ? count + 1 : count }));
    passOn(opening);
  }

  function passOn({ newInvoice }: Opening) {
    if (newInvoice && makesInvoices(permissions)) wishes.tell(newInvoice.patient);
  }

  const latestKey = useLatest(screenKey);
  async function refresh() {
    typing[shown] = false;
    await finishSaves({ waitsForSlow: false });
    // The user may have opened another screen while the saves were running.
    if (latestKey.current !== screenKey) return;
    if (typing[shown]) return setAsked({ to: 'refresh' });
    tell(shown, { readProblem: false });
    setRenewals(before => ({ ...before, [shown]: before[shown] + 1 }));
    // If the page was opened to show a record (`target`), the refreshed page shows it again, unless the user has opened another
    // one since. This isn't needed for patients, because the patients page itself remembers its open patient.
    setOpened(({ target, count }) => ({
      target: target && target.kind !== 'patient' && isOpenStill(target) ? target : undefined,
      count,
    }));
    readNow();
  }

  /** Whether the requested record is still open. The user may have opened another one since. */
  function isOpenStill(target: OpenTarget): boolean {
    const row = rowOfTarget(target);
    const last = place && openRowOf(place.screen).last();
    return row === null || last === null || last === row;
  }

  function letGoOfTyping() {
    typing.screen = false;
    typing.counter = false;
  }

  async function end(by: 'logout' | 'close') {
    // Marks all pages as having no unsaved text. Otherwise the application would keep the window open.
    letGoOfTyping();
    if (by === 'logout') return logOut();
    await finishSaves({ waitsForSlow: false });
    window.close();
  }

  async function goToLab(labId: string) {
    const focused = document.activeElement;
    setChangingLab(true);
    const hasChanged = await changeLab(labId, letGoOfTyping);
    if (!hasChanged) {
      flushSync(() => setChangingLab(false));
      // The page couldn't keep the focus while it ignored keys.
      if (isFocusLost() && focused instanceof HTMLElement) focused.focus();
      return;
    }
    setChangingLab(false);
    setLostTyping(false);
    wishes.forget();
    setKeepsCounter(false);
    setOpened(({ count }) => ({ target: undefined, count }));
    setRenewals(({ screen, counter }) => ({ screen: screen + 1, counter: counter + 1 }));
  }

  return {
    place,
    shown,
    opened,
    renewals,
    /** The React key of the open page. The page is reset when it changes. */
    screenKey,
    returns,
    counterIsKept,
    openRowOf,
    hasLostTyping,
    askToOpen,
    askToRefresh() {
      // A refresh must not replace an action that waits for a save, such as a logout.
      if (!isWaiting) askFromField({ to: 'refresh' });
    },
    askToClose: () => askFromField({ to: 'close' }),
    askToLogOut: () => goOn({ to: 'logout' }),
    /**
     * Whether closing the window would discard unsaved text or interrupt a save. Running saves are ignored if the user has agreed
     * to interrupt them.
     */
    holdsWindow: () => losesTyping({ to: 'close' }) || (!closing.isConfirmed && savesInterruptedBy('session').length > 0),
    askForLab(labId: string) {
      if (labId !== actingLabId && !isChangingLab) goOn({ to: 'lab', labId });
    },
    /**
     * True while an action, such as opening another page, waits for a save, and while the lab is being changed. The open page must
     * then ignore keys, because they are meant for the next page or would be lost.
     */
    isLeaving: isWaiting || isChangingLab,
    /**
     * The action that the open dialog asks the user to confirm, or null if no dialog is open. `lostTyping` says where the action
     * would discard unsaved text, such as "in Invoices".
     */
    asked: asked && {
      to: asked.to,
      lostTyping: typingLostBy(asked).map(holder => (holder === shown ? 'here' : `in ${SCREEN_LABELS.invoices}`)),
      leaves: leaves(asked),
    },
    answer(goesOn: boolean) {
      // Closes the dialog before the action runs, so that the dialog doesn't take the focus from the new page.
      flushSync(() => setAsked(null));
      closing.isConfirmed = goesOn && asked?.to === 'close';
      if (!goesOn || !asked) return;
      if (losesTyping(asked)) discardRefusedSaves();
      take(asked);
    },
  };
}

/** The page is reset when this React key changes, for example when its tabs appear or the user switches to another lab. */
const screenKeyOf = ({ entry, screen }: Place, ...starts: unknown[]) => [screen, entry.screens.length > 1, ...starts].join();

export type Steps = ReturnType<typeof usePageNavigation>;
