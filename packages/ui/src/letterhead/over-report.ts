import type { LabDetails, LetterheadDesign } from '@orvane/contracts';
import { type LetterheadMeasure, layoutLetterhead } from '@orvane/templates';

/** The ids of a design's elements that lie over the report's text, with the lab's details filled in. */
export function elementsOverReport(design: LetterheadDesign, lab: LabDetails | null, measure: LetterheadMeasure): string[] {
  const context = { lab, page: 1, pages: 1, printed: '', number: '' };
  // Of pre-printed paper nothing is laid out but this.
  return layoutLetterhead({ ...design, preprinted: true }, context, measure).overReport;
}
