import { getCACertificates, setDefaultCACertificates } from 'node:tls';

/**
 * Where a virus scanner or a hospital's network reads along, the lab's server shows a certificate of theirs. The system was told to
 * trust it; Node by itself knows only the public ones.
 */
export function trustSystemCertificates(): void {
  // There, to ask for them can hold up the start for a minute.
  if (process.platform === 'darwin') return;
  setDefaultCACertificates([...getCACertificates('default'), ...getCACertificates('system')]);
}
