// The texts shown while a letterhead is edited. They say which version of the letterhead is printed, and whether there is a
// draft.
import type { LetterheadDetail } from '@orvane/contracts';
import { isInUse, usesInWords } from '../letterhead-list.ts';

/** Whether the user last saved a draft, put a version in use, or did neither. */
export type Saved = 'none' | 'draft' | 'used';

type Standing = Pick<LetterheadDetail, 'currentVersion' | 'inUse'> & { saved: Saved; unsaved: boolean };

export const wasVersionJustSaved = ({ saved, unsaved }: Pick<Standing, 'saved' | 'unsaved'>): boolean =>
  saved === 'used' && !unsaved;

export function shortPrintedVersionText(standing: Standing): string {
  const { currentVersion: version, saved, unsaved } = standing;
  const prints = isInUse(standing);
  if (wasVersionJustSaved(standing)) return prints ? `In use · v${version}` : `Saved as v${version} · not printing yet`;
  const printing = version === null ? 'Not used yet' : prints ? `v${version} still prints` : `v${version}, not printing`;
  if (unsaved) return `Editing · ${printing}`;
  if (saved === 'draft') return `Draft saved · ${printing}`;
  if (version === null) return 'Not used yet';
  return prints ? `v${version}` : `v${version} · not printing`;
}

export function explainPrintedVersion(standing: Standing): string {
  const { currentVersion: version, inUse } = standing;
  const prints = isInUse(standing);
  if (wasVersionJustSaved(standing)) {
    return prints
      ? `New ${usesInWords(inUse)}, and reprints, use v${version} from now on.`
      : 'Not printing on reports or A4 invoices yet: tick one under Print it on.';
  }
  const meanwhile = version !== null && prints ? ` Version ${version} keeps printing meanwhile.` : '';
  return `Changes stay a draft until you press Use this.${meanwhile}`;
}
