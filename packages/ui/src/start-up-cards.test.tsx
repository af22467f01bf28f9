/*
 * Renders the start-up card to static HTML and checks its text for several refused starts. The
 * optional third value of a row is text that must be missing, such as the problems heading when
 * the list is empty.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, it } from 'vitest';
import { StartUpCard } from './start-up-cards.tsx';

type Refusal = Parameters<typeof StartUpCard>[0]['startup'];

/**
 * Tags become spaces, so the words of neighbouring elements don't run together.
 */
const textOf = (startup: Refusal) => renderToStaticMarkup(<StartUpCard startup={startup} />).replaceAll(/<[^>]*>/g, ' ');

it.each<[Refusal, string, string?]>([
  [{ status: 'database-too-new' }, 'Update required'],
  [{ status: 'database-error', code: 'SQLITE_CORRUPT' }, 'SQLITE_CORRUPT'],
  [{ status: 'database-error', code: null }, 'UNKNOWN'],
  [{ status: 'database-error', code: 'DISK_FULL' }, 'The disk is full. Free some space, then restart the app.'],
  [{ status: 'setup-needed', configPath: '/a/lab-config.json', problems: ['serverUrl'] }, 'Missing or not valid:'],
  [{ status: 'setup-needed', configPath: '/a/lab-config.json', problems: [] }, '/a/lab-config.json', 'Missing or not valid:'],
])('the start-up state %o shows "%s"', (startup, shown, hidden = 'no such text') => {
  expect(textOf(startup)).toContain(shown);
  expect(textOf(startup)).not.toContain(hidden);
});
