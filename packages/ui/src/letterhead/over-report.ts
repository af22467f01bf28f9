import type { LabDetails, LetterheadDesign } from '@orvane/contracts';
import { type LetterheadMeasure, layoutLetterhead } from '@orvane/templates';

/**
 * Returns the ids of the elements that overlap the report's text. `lab` is needed because the lab's details can make an element's
 * text longer.
 */
export function findElementIdsOverReport(design: LetterheadDesign, lab: LabDetails | null, measure: LetterheadMeasure): string[] {
  const context = { lab, page: 1, pages: 1, printed: '', number: '' };
  // With `preprinted`, the layout only finds the elements that overlap the report, and draws nothing.
  return layoutLetterhead({ ...design, preprinted: true }, context, measure).overReport;
}
