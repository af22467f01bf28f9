import { type LabDetails, LETTERHEAD_LOGO, type LetterheadDesign, type LetterheadElement } from '@orvane/contracts';
import {
  formatDateTime,
  type LetterheadBox,
  type LetterheadMeasure,
  layoutLetterhead,
  letterheadElementHeight,
  PX,
} from '@orvane/templates';
import { type KeyboardEvent, useMemo, useState } from 'react';
import { blurFocusedField } from '../../saving/blur-focused-field.ts';
import { LetterheadPaper, type PictureUrl } from '../letterhead-paper.tsx';
import { SampleReport } from '../sample-report.tsx';
import { Note } from './controls.tsx';
import { arrowDelta } from './drag.ts';
import { nudge, removeElement } from './elements.ts';
import { findTargetElement, Handle, HeaderAndFooterEdges, hitArea, SelectionOutline, VerticalGuideLine } from './page-marks.tsx';
import { useElementMoveAndResize } from './use-element-move-and-resize.ts';

/** The width of the page on screen at full size, in pixels. */
const CANVAS_WIDTH = 794;

export const ZOOM = { fit: 0.54, 75: 0.75, 100: 1 } as const;
export type Zoom = 'fit' | 75 | 100;

const PREVIEW_NUMBER = 'R1-000000-0000-001';

export const PREPRINTED_NOTE =
  'Only the report prints; the header and footer space stays blank for your paper. Faded here so you can still line things up.';

const FADED = 0.35;

/** Makes a box paler to show that it isn't printed, because the lab's pre-printed paper already contains it. */
export function fade(box: LetterheadBox): LetterheadBox {
  const faded = { ...box, opacity: (box.opacity ?? 1) * FADED };
  if (faded.kind !== 'path' || !faded.pattern) return faded;
  return { ...faded, pattern: { ...faded.pattern, opacity: faded.pattern.opacity * FADED } };
}

type DesignerPageProps = {
  design: LetterheadDesign;
  lab: LabDetails | null;
  measure: LetterheadMeasure;
  pictureUrl: PictureUrl;
  /** The time zone of the lab. */
  timeZone: string;
  now?: () => Date;
  selected: string | null;
  zoom: Zoom;
  /** Whether the page is shown as it will look on paper, with a made-up report on it. */
  preview: boolean;
  onSelect: (id: string | null) => void;
  /**
   * Changes with the same `key` that follow each other quickly, such as those of one drag, are undone in one step. A change whose
   * `key` is null is undone alone.
   */
  onChange: (design: LetterheadDesign, key: string | null) => void;
};

/** Shows the letterhead page as it prints, with a handle over each element to move it. */
export function DesignerPage(props: DesignerPageProps) {
  const { design, lab, measure, pictureUrl, timeZone, now = () => new Date(), selected, zoom, preview } = props;
  const { onSelect, onChange } = props;
  const [openedAt] = useState(() => now().toISOString());
  const hasLogo = pictureUrl(LETTERHEAD_LOGO) !== null;
  const context = useMemo(
    () => ({
      lab,
      hasLogo,
      page: 1,
      pages: 1,
      printed: formatDateTime(openedAt, timeZone),
      number: PREVIEW_NUMBER,
    }),
    [lab, hasLogo, openedAt, timeZone],
  );
  const { boxes, overReport } = useMemo(
    () => layoutLetterhead({ ...design, preprinted: false }, context, measure, { fields: preview ? 'fill' : 'show' }),
    [design, context, measure, preview],
  );

  const scale = ZOOM[zoom];
  const pixelSize = PX / scale;
  const { guide, handlers } = useElementMoveAndResize({ design, scale, off: preview, onSelect, onChange });

  function onKeyDown(event: KeyboardEvent) {
    const id = findTargetElement(event.target, design)?.el.id;
    if (id === undefined) return;
    if (event.key === 'Delete' || event.key === 'Backspace') {
      event.preventDefault();
      onChange(removeElement(design, id), null);
      onSelect(null);
      return;
    }
    if (event.key === 'Escape') {
      if (event.target instanceof SVGElement) event.target.blur();
      onSelect(null);
      return;
    }
    const step = arrowDelta(event.key, event.shiftKey);
    if (!step) return;
    event.preventDefault();
    onChange(nudge(design, id, step.dx, step.dy), 'nudge');
  }

  const areaOf = (el: LetterheadElement) => hitArea(el, letterheadElementHeight(el, context, measure));
  const chosen = design.elements.find(({ id }) => id === selected);
  const printed = preview ? [] : boxes.map(fade);
  return (
    <div className="grid w-max gap-2" style={{ maxWidth: CANVAS_WIDTH * scale }}>
      {design.preprinted && !preview && <Note>{PREPRINTED_NOTE}</Note>}
      {/* Clicking the page closes the panel. The focused number field must lose the focus before that, so that it corrects and
          saves its value. */}
      <div data-drags="" className="touch-none shadow-lifted" onPointerDownCapture={blurFocusedField}>
        <LetterheadPaper
          boxes={design.preprinted ? printed : boxes}
          pictureUrl={pictureUrl}
          width={CANVAS_WIDTH * scale}
          title="Letterhead page"
          onPointerDown={() => onSelect(null)}
        >
          {preview ? (
            <SampleReport design={design} />
          ) : (
            // biome-ignore lint/a11y/noStaticElementInteractions: handles the keys that are pressed in its elements
            <g {...handlers} onKeyDown={onKeyDown}>
              <HeaderAndFooterEdges design={design} pixelSize={pixelSize} />
              {design.elements.map(el => (
                <Handle
                  key={el.id}
                  el={el}
                  {...areaOf(el)}
                  pixelSize={pixelSize}
                  selected={el.id === selected}
                  overReport={overReport.includes(el.id)}
                />
              ))}
              {chosen && <SelectionOutline el={chosen} area={areaOf(chosen)} pixelSize={pixelSize} />}
              {guide !== null && <VerticalGuideLine at={guide} pixelSize={pixelSize} />}
            </g>
          )}
        </LetterheadPaper>
      </div>
    </div>
  );
}
