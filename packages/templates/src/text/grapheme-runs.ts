// Where one font can't set a whole text, each grapheme finds its own.

const graphemes = new Intl.Segmenter('en', { granularity: 'grapheme' });

interface Run<Font> {
  text: string;
  font: Font;
}

/** By whole graphemes, since an accent stays on its letter. Neighbours in the same font make one run. */
export function graphemeRuns<Font>(text: string, runOf: (grapheme: string) => Run<Font>): Run<Font>[] {
  const runs: Run<Font>[] = [];
  for (const { segment } of graphemes.segment(text)) {
    const run = runOf(segment);
    const last = runs.at(-1);
    if (last?.font === run.font) last.text += run.text;
    else runs.push(run);
  }
  return runs;
}
