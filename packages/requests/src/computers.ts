import type { LabComputerActivationCodeResponse, LabComputerList } from '@orvane/contracts';
import { nothing, request } from './request.ts';
import type { StartupStatus } from './startup-status.ts';

export const computers = {
  startup: request('computers:startup', nothing).answers<StartupStatus>(),
  activate: request('computers:activate', (code: string, name: string) => ({ code, name })),
  listLabComputers: request('computers:listLabComputers', nothing).answers<LabComputerList>(),
  createLabComputerActivationCode: request(
    'computers:createLabComputerActivationCode',
    () => ({}),
  ).answers<LabComputerActivationCodeResponse>(),
  blockLabComputer: request('computers:blockLabComputer', (id: string, reason: string) => ({ id, reason })),
  unblockLabComputer: request('computers:unblockLabComputer', (id: string) => ({ id })),
  retireLabComputer: request('computers:retireLabComputer', (id: string) => ({ id })),
};
