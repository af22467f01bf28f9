// Splits a line into Malayalam and other text, since Malayalam has its own font.

export interface ScriptRun {
  text: string;
  malayalam: boolean;
}

export function isMalayalam(codePoint: number): boolean {
  return codePoint >= 0x0d00 && codePoint <= 0x0d7f;
}

const ZERO_WIDTH_NON_JOINER = 0x200c;
const ZERO_WIDTH_JOINER = 0x200d;

/**
 * Splits a text into parts that are Malayalam and parts that aren't. Spaces are never Malayalam, not even between two Malayalam
 * words.
 */
export function scriptRuns(text: string): ScriptRun[] {
  const runs: ScriptRun[] = [];
  let run: ScriptRun | undefined;
  for (const character of text) {
    const codePoint = character.codePointAt(0) ?? 0;
    // A zero-width joiner changes the shape of the letters beside it, so it stays in the same piece of text as those letters.
    const joins = codePoint === ZERO_WIDTH_JOINER || codePoint === ZERO_WIDTH_NON_JOINER;
    const malayalam = isMalayalam(codePoint) || (joins && run?.malayalam === true);
    if (run?.malayalam === malayalam) {
      run.text += character;
    } else {
      run = { text: character, malayalam };
      runs.push(run);
    }
  }
  return runs;
}
