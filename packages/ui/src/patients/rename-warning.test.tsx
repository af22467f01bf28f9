/*
 * Renders the warning to static markup and checks when its text appears: only if there may be
 * earlier visits and the name really differs.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { listedPatient } from '../../page/made-up-lab.ts';
import { RenameWarning } from './rename-warning.tsx';

const VISITED = { lastVisitDay: '2026-11-08' };

// Title, spacing and capitals don't make another name, so the last row stays silent.
test.each([
  ['Devi Pillai', VISITED, true],
  ['Devi Pillai', { mayHaveNewerVisits: true }, true],
  ['Devi Pillai', {}, false],
  ['Mrs.  asha PILLAI', VISITED, false],
])('a change of the name Asha Pillai to %j, with the visits %o, brings a warning: %s', (name, visits, warns) => {
  const markup = renderToStaticMarkup(<RenameWarning patient={listedPatient(61, 'Asha Pillai', visits)} name={name} />);
  expect(markup.includes('All earlier invoices and reports will show the new name.')).toBe(warns);
});
