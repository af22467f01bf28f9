/*
 * Shows the lab computers screen with canned server answers, one exported scene per state. The
 * builder supplies the answers and default props, and a scene passes its list of computers and any
 * props it changes. The answers are fixed values, so blocking or retiring a computer doesn't
 * change the list that is read next.
 */
import type { LabComputerList } from '@orvane/contracts';
import { LabComputersScreen, type LabComputersScreenProps } from '../../../src/admin/computers/lab-computers-screen.tsx';
import { COMPUTERS } from '../../made-up-computers.ts';
import { idOf } from '../../made-up-lab.ts';
import type { Scene } from '../../scene.ts';

const shown = (computers: LabComputerList, change: Partial<LabComputersScreenProps> = {}): Scene => ({
  whole: true,
  answers: {
    listLabComputers: computers,
    createLabComputerActivationCode: { code: '7F3A91C2B4', expiresAt: '2026-11-09T09:00:00.000Z' },
    blockLabComputer: undefined,
    unblockLabComputer: undefined,
    retireLabComputer: undefined,
    setInvoiceCode: undefined,
  },
  // The changes are spread last, so even a null actingLabId replaces the default.
  shows: ({ api, shell }) => (
    <LabComputersScreen api={api} loggedInOffline={false} shell={shell} actingLabId={idOf(1)} {...change} />
  ),
});

export const Computers = shown(COMPUTERS);
export const Empty = shown({ labComputers: [] });
/**
 * Leaves the invoiceCode key out of the copies instead of setting it to undefined.
 */
export const WithoutCodes = shown({ labComputers: COMPUTERS.labComputers.map(({ invoiceCode: _, ...one }) => one) });
export const WithoutLab = shown(COMPUTERS, { actingLabId: null });
export const LoggedInOffline = shown(COMPUTERS, { loggedInOffline: true });
