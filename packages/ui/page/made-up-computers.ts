/*
 * Builds a list of lab computers from one helper whose defaults describe a computer in normal use.
 * The minimum version 2.4.0 gives the versions their meaning: 2.3.9 is too old, while 2.10.0 is
 * newer, although it sorts before 2.4.0 as text.
 */
import type { LabComputer, LabComputerList } from '@orvane/contracts';
import { idOf } from './made-up-lab.ts';

/**
 * The invoice code takes the last digit of the number, so 401 gets R1 and 404 gets R4. Numbers ten
 * apart would share a code unless change sets another.
 */
export const labComputer = (number: number, name: string | null, change: Partial<LabComputer> = {}): LabComputer => ({
  id: idOf(number),
  name,
  blockedAt: null,
  createdAt: '2026-04-02T05:00:00.000Z',
  invoiceCode: `R${number % 10}`,
  retiredAt: null,
  appVersion: '2.4.0',
  appVersionSeenAt: '2026-11-08T04:00:00.000Z',
  ...change,
});

/** One computer in each state. The first one is this computer. */
export const COMPUTERS: LabComputerList = {
  labComputers: [
    labComputer(401, 'Front desk'),
    labComputer(402, 'Counter by the door of the sample collection room', { appVersion: '2.3.9', invoiceCode: null }),
    labComputer(403, 'Bench', { appVersion: null }),
    labComputer(404, null, { blockedAt: '2026-11-06T04:30:00.000Z', appVersion: '2.10.0' }),
    labComputer(405, 'Old laptop', { retiredAt: '2026-10-01T04:30:00.000Z', appVersion: '1.9.0', invoiceCode: 'OLD' }),
  ],
  ownLabComputerId: idOf(401),
  features: [
    { name: 'letterhead-designer', label: 'Letterhead designer', switchedOnAt: '2026-10-20T04:30:00.000Z' },
    { name: 'rule-conditions', label: 'Rules with conditions', switchedOnAt: '2025-12-02T04:30:00.000Z' },
  ],
  minAppVersion: '2.4.0',
};
