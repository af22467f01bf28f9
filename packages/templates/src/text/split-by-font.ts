// Splits a text into pieces with one font each, for texts that a single font can't show.

const graphemes = new Intl.Segmenter('en', { granularity: 'grapheme' });

interface Run<Font> {
  text: string;
  font: Font;
}

/** Splits a text wherever the font changes. An accent always stays with its letter. */
export function splitByFont<Font>(text: string, runOf: (grapheme: string) => Run<Font>): Run<Font>[] {
  const runs: Run<Font>[] = [];
  for (const { segment } of graphemes.segment(text)) {
    const run = runOf(segment);
    const last = runs.at(-1);
    if (last?.font === run.font) last.text += run.text;
    else runs.push(run);
  }
  return runs;
}
