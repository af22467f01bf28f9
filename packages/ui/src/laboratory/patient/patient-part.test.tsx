/*
 * Renders the patient's section to static markup and checks the line that joins the first visit's
 * day with the count of visits held here.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { historyPage } from '../../../page/made-up-visits.ts';
import { PatientPart } from './patient-part.tsx';

// An unknown `olderOnServer` (null) is worded like true, and a count of 0 has the same words
// whatever that value is.
test.each([
  ['2024-03-05', 8, false, 'Patient since 5 Mar 2024 · 8 visits'],
  ['2024-03-05', 1, true, 'Patient since 5 Mar 2024 · 1 visit on this computer'],
  ['2024-03-05', 0, true, 'Patient since 5 Mar 2024 · No visit held here'],
  [null, 2, null, '2 visits on this computer'],
  [null, 0, null, 'No visit held here'],
])('with the first visit on %s, %i visits here and older ones on the server: %s, the record says "%s"', (...given) => {
  const [firstVisitDay, visits, olderOnServer, words] = given;
  const { patient } = historyPage(visits, 0);
  const shown = <PatientPart patient={patient && { ...patient, firstVisitDay }} olderOnServer={olderOnServer} />;
  // The brackets make the words an element's whole text, so a stray separator fails.
  expect(renderToStaticMarkup(shown)).toContain(`>${words}<`);
});
