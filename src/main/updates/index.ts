export { type DownloadedInstaller, openInstaller, startInstaller } from './installer.ts';
export { createUpdater, type Updater, type UpdaterDeps } from './updater.ts';
