import { type LabDetails, LETTERHEAD_LOGO, type LetterheadDesign } from '@orvane/contracts';
import { type LetterheadMeasure, layoutLetterhead } from '@orvane/templates';
import { useMemo } from 'react';
import { LetterheadPaper, type PictureUrl } from './letterhead-paper.tsx';
import { SampleReport } from './sample-report.tsx';

const SAMPLE = { page: 1, pages: 1, printed: '25 Nov 2026, 10:42', number: 'K1-001' };

type LetterheadThumbnailProps = {
  design: LetterheadDesign;
  lab: LabDetails | null;
  pictureUrl: PictureUrl;
  measure: LetterheadMeasure;
  title?: string;
  /** Whether a made-up report is drawn on the letterhead. */
  sample?: boolean;
};

/** Shows a letterhead as it will look on paper. It is as wide as its parent. */
export function LetterheadThumbnail({ design, lab, pictureUrl, measure, title, sample = false }: LetterheadThumbnailProps) {
  const hasLogo = pictureUrl(LETTERHEAD_LOGO) !== null;
  const { boxes } = useMemo(
    () => layoutLetterhead(design, { lab, hasLogo, ...SAMPLE }, measure),
    [design, lab, hasLogo, measure],
  );
  return (
    <LetterheadPaper boxes={boxes} pictureUrl={pictureUrl} title={title}>
      {sample && <SampleReport design={design} />}
    </LetterheadPaper>
  );
}
