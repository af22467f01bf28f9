/*
 * Shows the picker for a report's days with no start, with one day and with a pair of days. The
 * range that the hook returns is passed to the scene's note, so it can be read from outside.
 */
import { useEffect } from 'react';
import { ReportRange } from '../../../src/finance/report-range.tsx';
import { useReportRange } from '../../../src/finance/use-report-range.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

/**
 * Fixed, so the scenes don't change with the calendar.
 */
const TODAY = '2026-11-20';

function Days({ note, start }: Pick<SceneLinks, 'note'> & { start?: string | { from: string; to: string } }) {
  const { range, picker } = useReportRange(TODAY, start);
  useEffect(() => note('range', range), [note, range]);
  return <ReportRange {...picker} />;
}

export const Month: Scene = { shows: ({ note }) => <Days note={note} /> };
export const Day: Scene = { shows: ({ note }) => <Days note={note} start="2026-11-09" /> };
/**
 * The first day is later than the last.
 */
export const Custom: Scene = { shows: ({ note }) => <Days note={note} start={{ from: '2026-11-09', to: '2026-11-08' }} /> };
