import type { LetterheadDesign } from '@orvane/contracts';
import { LetterheadThumbnail } from '../../../src/letterhead/letterhead-thumbnail.tsx';
import { useLetterheadMeasure } from '../../../src/letterhead/use-letterhead-measure.ts';
import { dataUrl } from '../../../src/letterhead/use-picture-urls.ts';
import { LOGO, SPECIMEN, UNPRINTABLE } from '../../made-up-letterheads.ts';
import { LAB_SETTINGS } from '../../made-up-report.ts';
import type { Scene } from '../../scene.ts';

/** As wide as an A4 sheet at 96 dots to the inch. */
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

/** With signs and scripts that no font of the PDF holds. */
export const Unprintable = paperOf(UNPRINTABLE);
