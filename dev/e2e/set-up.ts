import { buildWindow } from '../build.ts';
import { installSystemPackages } from '../system-packages.ts';

export default async function setUp(): Promise<void> {
  installSystemPackages({ withKeyStore: true });
  await buildWindow();
}
