import { useLatest } from '@orvane/ui-kit';
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { lastSaves, leaveField } from '../saving/last-saves.ts';
import { awaitedSaves, giveUpRefused, isCutOffByClosing, useLateSaves } from '../saving/record-saves.ts';
import { useStepAfterSave } from '../saving/use-step-after-save.ts';
import type { Menu } from './menu/menu.ts';
import { makesInvoices, type ScreenId } from './menu/screen-table.ts';
import { type Destination, isSamePlace, NOWHERE_YET, openPlace, type Place, placeFor, visit } from './navigation.ts';
import type { NewInvoiceWishes } from './new-invoice-wishes.ts';
import type { OpenRows } from './open-rows.ts';
import { placeOfTarget, rowOfTarget } from './open-targets.ts';
import type { OpenTarget, PickedPatient } from './shell-link.ts';
import type { Holder, Reports } from './use-reports.ts';

/** A place to open, with what it is opened for. */
export type Opening = Destination & { target?: OpenTarget | undefined; newInvoice?: { patient: PickedPatient | undefined } };

/** What takes the open screen away, and so may have to wait for an answer about typed work. */
type Step = ({ to: 'place' } & Opening) | { to: 'refresh' } | { to: 'lab'; labId: string } | { to: 'logout' } | { to: 'close' };

type StepsInput = {
  menu: Menu;
  permissions: readonly string[];
  actingLabId: string | null;
  /** The person looks at another lab than this computer's own. */
  away: boolean;
  reports: Reports;
  wishes: NewInvoiceWishes;
  openRows: OpenRows;
  /** Reads what the frame itself shows. */
  readNow: () => void;
  /** Answers whether the lab is another one now; the screens know of it only after `onChanged`. */
  changeLab: (labId: string, onChanged: () => void) => Promise<boolean>;
  logOut: () => void;
};

/** Where the person is, and every way to go on from there. */
export function useSteps(input: StepsInput) {
  const { menu, permissions, actingLabId, away, reports, wishes, openRows, readNow, changeLab, logOut } = input;
  const { typing, told, tell } = reports;
  const [visited, setVisited] = useState(NOWHERE_YET);
  const [opened, setOpened] = useState<{ target: OpenTarget | undefined; count: number }>({ target: undefined, count: 0 });
  /** Counts how often each was started afresh. */
  const [renewals, setRenewals] = useState<Record<Holder, number>>({ screen: 0, counter: 0 });
  const [keepsCounter, setKeepsCounter] = useState(false);
  /** Counts how often the open place was asked for once more. */
  const [returns, setReturns] = useState(0);
  const [asked, setAsked] = useState<Step | null>(null);
  // Changed in place: nothing draws it.
  const [closing] = useState({ isConfirmed: false });

  const place = openPlace(menu, visited);
  const counterShows = place?.screen === 'invoices' && makesInvoices(permissions);
  if (counterShows && !keepsCounter) setKeepsCounter(true);
  const shown: Holder = counterShows ? 'counter' : 'screen';
  const counterIsKept = keepsCounter && makesInvoices(permissions) && placeOfTarget(menu, 'patient-invoice') !== null;
  const screenKey = place && screenKeyOf(place, opened.count, renewals.screen, away ? actingLabId : null);

  /** Typed work went with a screen though the person had taken no step. */
  const [hasLostTyping, setLostTyping] = useState(false);
  const [before, setBefore] = useState({ screenKey, counterIsKept });
  if (before.screenKey !== screenKey || before.counterIsKept !== counterIsKept) {
    setBefore({ screenKey, counterIsKept });
    // A step of their own has let go of the typing by now.
    const isLost = before.screenKey !== screenKey && typing.screen;
    if (isLost || (before.counterIsKept && !counterIsKept && typing.counter)) setLostTyping(true);
  }

  const openRowOf = (screen: ScreenId) => openRows.at(away ? actingLabId : null, screen);

  const { waiting: held, missed, goOn } = useStepAfterSave<Step>({ isSaving, losesTyping, take, ask: setAsked });

  const isSent = asked !== null && isSaving(asked);
  const underWay = useLateSaves(isSent);

  /** For a step that a key can ask for. */
  function askFromField(step: Step) {
    const field = leaveField();
    // The question gives the keyboard back to where it was.
    if (losesTyping(step) || awaitedSaves().length > 0) field?.focus();
    goOn(step);
  }

  /** A place that the menu does not hold is no step, and neither is the one that is open. */
  function askToOpen(opening: Opening) {
    const next = placeFor(menu, visited, opening);
    if (!place || !next) return;
    if (opening.target || !isSamePlace(next, place)) return goOn({ to: 'place', ...opening });
    setReturns(count => count + 1);
    passOn(opening);
  }

  /** Leaving the counter keeps it, so its invoices are lost only with the other steps. */
  function typingLostBy({ to }: Step): readonly Holder[] {
    const ended: readonly Holder[] = to === 'place' ? ['screen'] : to === 'refresh' ? [shown] : ['screen', 'counter'];
    return ended.filter(holder => typing[holder]);
  }
  function losesTyping(step: Step): boolean {
    return typingLostBy(step).length > 0;
  }
  function isSaving(step: Step): boolean {
    const lost = typingLostBy(step);
    return lost.length > 0 && lost.every(holder => told[holder].isSending);
  }

  function take(step: Step) {
    if (step.to === 'place') open(step);
    else if (step.to === 'refresh') refresh();
    else if (step.to === 'lab') goToLab(step.labId);
    else end(step.to);
  }

  function open(opening: Opening) {
    const next = placeFor(menu, visited, opening);
    if (!next) return;
    typing.screen = false;
    setLostTyping(false);
    tell('screen', { readProblem: false });
    setVisited(before => visit(before, next));
    // A copy, so that the same record asked for twice opens twice.
    const target = opening.target && { ...opening.target };
    // Until it is found, or where it is nowhere, one's own of before would stand there as what was asked for.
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
    await lastSaves();
    // By now the person may work on another screen, or have typed into this one.
    if (latestKey.current !== screenKey) return;
    if (typing[shown]) return setAsked({ to: 'refresh' });
    tell(shown, { readProblem: false });
    setRenewals(before => ({ ...before, [shown]: before[shown] + 1 }));
    // The patients' screen knows itself who was open, also somebody whom its list lacks.
    setOpened(({ target, count }) => ({
      target: target && target.kind !== 'patient' && isOpenStill(target) ? target : undefined,
      count,
    }));
    readNow();
  }

  /** By now another record may be open than the screen was opened for. */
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
    // Nothing holds the window open any more, unless a last save is refused.
    letGoOfTyping();
    if (by === 'logout') return logOut();
    await lastSaves();
    window.close();
  }

  async function goToLab(labId: string) {
    if (!(await changeLab(labId, letGoOfTyping))) return;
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
    /** The open screen starts afresh with each new one. */
    screenKey,
    returns,
    counterIsKept,
    openRowOf,
    hasLostTyping,
    askToOpen,
    askToRefresh: () => askFromField({ to: 'refresh' }),
    askToClose: () => askFromField({ to: 'close' }),
    askToLogOut: () => goOn({ to: 'logout' }),
    /** Whether closing the window would lose typed work, or cut off what is being saved and the person has not left to end. */
    holdsWindow: () => losesTyping({ to: 'close' }) || (!closing.isConfirmed && isCutOffByClosing()),
    askForLab(labId: string) {
      if (labId !== actingLabId) goOn({ to: 'lab', labId });
    },
    /** A step waits for the answer to a save: what is typed now is meant for what it opens. */
    isLeaving: held !== null,
    /** Names the place that a refused save kept from opening. */
    unopened: missed?.to === 'place' ? (placeFor(menu, visited, missed)?.entry.label ?? null) : null,
    /** The step that waits for the person's word, and what stands against it by now: lost typing, and what has long been under way. */
    asked: asked && { to: asked.to, losesTyping: losesTyping(asked) && !isSent, underWay },
    answer(goesOn: boolean) {
      // Gone before the step runs, so that the focus the new screen sets is not taken back.
      flushSync(() => setAsked(null));
      closing.isConfirmed = goesOn && asked?.to === 'close';
      if (!goesOn || !asked) return;
      if (losesTyping(asked)) giveUpRefused();
      take(asked);
    },
  };
}

/** Tabs that come or go start the screen afresh, and so does another lab, whose records it would go on showing. */
const screenKeyOf = ({ group, entry, screen }: Place, ...starts: unknown[]) =>
  [group.id, entry.id, screen, entry.screens.length > 1, ...starts].join();

export type Steps = ReturnType<typeof useSteps>;
