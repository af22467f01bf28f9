/*
 * Runs the office steps on a new demo server, then reads the outcome through an administrator's
 * requests. The last checks read the server's audit log and clock directly.
 */
import { expect, test } from 'vitest';
import { demoSetup } from '../lab-server/src/demo/index.ts';
import { startLabServer } from '../lab-server/src/index.ts';
import { openDesk } from '../lab-server/test/administrator.ts';
import { runOffice } from './office.ts';

test('every administration screen has something true to show', async () => {
  const server = await startLabServer({ file: null, setup: demoSetup });
  try {
    const before = server.lab.now();
    await runOffice(server);
    const anjali = await (await openDesk(server)).as('anjali');

    const people = await anjali.listStaff();
    // Prasad is created before Bindu, so this order comes from `listStaff`, not from the order of
    // creation.
    expect(people.filter(({ username }) => !username).map(({ name }) => name)).toEqual(['Bindu Kavalam', 'Prasad Kainady']);
    expect(people.filter(({ deactivatedAt }) => deactivatedAt).map(({ name }) => name)).toEqual(['Prasad Kainady']);
    expect(people.filter(({ worksAtOtherLabs }) => worksAtOtherLabs).map(({ name }) => name)).toEqual(['Suresh Vettath']);
    expect((await anjali.getCompany()).labs).toHaveLength(2);

    const { labComputers, minAppVersion } = await anjali.listLabComputers();
    expect(labComputers.filter(({ retiredAt }) => retiredAt)).toHaveLength(1);
    expect(labComputers.filter(({ blockedAt }) => blockedAt)).toHaveLength(1);
    // Versions are compared as text: '0.0.9' is below '0.1.0' because the third character decides.
    expect(labComputers.filter(({ appVersion }) => appVersion && minAppVersion && appVersion < minAppVersion)).toHaveLength(1);

    expect((await anjali.listCatalogTestUpdateReviews()).map(({ kind }) => kind).sort()).toEqual(['link', 'update']);
    const { letterheads } = await anjali.listLetterheads();
    // Monsoon comes first and has only a draft. The changed draft of Teal band was put in use, so
    // none is left.
    expect(letterheads.map(({ inUse, hasDraft }) => [inUse.reports, hasDraft])).toEqual([
      [false, true],
      [true, false],
    ]);
    const { audit } = server.lab;
    // The first entry has none before it, so it passes. Steps dated in the past must still leave
    // the log in order of time.
    expect(audit.every(({ receivedAt }, place) => place === 0 || receivedAt >= (audit[place - 1]?.receivedAt ?? ''))).toBe(true);
    expect(server.lab.now() >= before).toBe(true);
  } finally {
    await server.close();
  }
});
