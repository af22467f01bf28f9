export { type DownloadedInstaller, openInstaller } from './installer.ts';
export { createUpdater, type Updater, type UpdaterDeps } from './updater.ts';
