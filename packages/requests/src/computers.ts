/*
 * Defines the requests that report the startup status, activate this computer and manage the lab's
 * computers.
 */
import type { LabComputerActivationCodeResponse, LabComputerList } from '@orvane/contracts';
import { request, withoutPayload } from './request.ts';
import type { StartupStatus } from './startup-status.ts';

/**
 * Only blocking takes a reason; unblocking and retiring send just the id. Creating an activation
 * code sends an empty object as its payload, so it passes its own function and not
 * `withoutPayload`.
 */
export const computers = {
  startup: request('computers:startup', withoutPayload).answers<StartupStatus>(),
  activate: request('computers:activate', (code: string, name: string) => ({ code, name })),
  listLabComputers: request('computers:listLabComputers', withoutPayload).answers<LabComputerList>(),
  createLabComputerActivationCode: request(
    'computers:createLabComputerActivationCode',
    () => ({}),
  ).answers<LabComputerActivationCodeResponse>(),
  blockLabComputer: request('computers:blockLabComputer', (id: string, reason: string) => ({ id, reason })),
  unblockLabComputer: request('computers:unblockLabComputer', (id: string) => ({ id })),
  retireLabComputer: request('computers:retireLabComputer', (id: string) => ({ id })),
};
