/*
 * Checks the visit text in a search result for the four combinations of a known or missing last
 * visit and possible newer visits.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { listedPatient } from '../../page/made-up-lab.ts';
import { MatchRow } from './match-row.tsx';

test.each([
  [{ lastVisitDay: '2026-10-01', mayHaveNewerVisits: false }, 'Last visit 1 Oct 2026'],
  [{ lastVisitDay: '2026-01-14', mayHaveNewerVisits: true }, 'Visit 14 Jan 2026'],
  [{ lastVisitDay: null, mayHaveNewerVisits: true }, 'No visit on this computer'],
  [{ lastVisitDay: null, mayHaveNewerVisits: false }, 'First visit'],
])('a found patient with %j is listed with "%s"', (visits, words) => {
  const patient = listedPatient(1, 'Asha', visits);
  const row = <MatchRow patient={patient} owedPaise={null} highlighted={false} chosenByEnter={false} onPick={() => {}} />;
  // The tag before and the separator after pin the whole text, so "Visit" can't pass as part of
  // "Last visit". The separator is only rendered for a patient with a phone.
  expect(renderToStaticMarkup(row)).toContain(`>${words} · <`);
});
