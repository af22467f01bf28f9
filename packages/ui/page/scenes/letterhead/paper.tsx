import type { LetterheadDesign } from '@orvane/contracts';
import { LetterheadThumbnail } from '../../../src/letterhead/letterhead-thumbnail.tsx';
import { useLetterheadMeasure } from '../../../src/letterhead/use-letterhead-measure.ts';
import { dataUrl } from '../../../src/letterhead/use-picture-urls.ts';
import { LOGO, SPECIMEN, UNPRINTABLE } from '../../made-up-letterheads.ts';
import { LAB_SETTINGS } from '../../made-up-report.ts';
import type { Scene } from '../../scene.ts';

/** Shows a letterhead at the width of an A4 sheet at 96 dpi. */
const paperOf = (design: LetterheadDesign): Scene => ({
  shows: function Paper() {
    const { measure } = useLetterheadMeasure();
    return (
      <div style={{ width: 794 }}>
        {measure && (
          <LetterheadThumbnail design={design} lab={LAB_SETTINGS.labDetails} pictureUrl={() => dataUrl(LOGO)} measure={measure} />
        )}
      </div>
    );
  },
});

export const Specimen = paperOf(SPECIMEN);

/** A letterhead with characters that none of the PDF's fonts contains. */
export const Unprintable = paperOf(UNPRINTABLE);
