// The marks that the letterhead editor draws over the page: the edges of header and footer, and a handle for each element.
import { type LetterheadDesign, type LetterheadElement, MM } from '@orvane/contracts';
import { PAGE_HEIGHT, PAGE_WIDTH, PX } from '@orvane/templates';
import { classes } from '@orvane/ui-kit';
import { memo } from 'react';
import { elementName } from './element-names.ts';

const TEAL = '#0b6b6b';
/** The outline colour of letterhead elements that overlap the area for the report. */
const AMBER = '#a14a00';
const GUIDE = '#c2185b';
const HALO = '#e3f1f0';

interface Area {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** The clickable area of an element. A line is thin, so its area also includes some space above and below the line. */
export function hitArea({ kind, x, y, w }: LetterheadElement, height: number): Area {
  const reach = kind === 'line' ? 6 * PX : 0;
  return { x, y: y - reach, width: Math.max(0, w), height: Math.max(0, height + 2 * reach) };
}

// In this file, `pixelSize` is the size of a screen pixel in points. Lines with this width look equally thin at every zoom.

export function HeaderAndFooterEdges({
  design: { headerHeight, footerHeight },
  pixelSize,
}: {
  design: LetterheadDesign;
  pixelSize: number;
}) {
  const footerTop = PAGE_HEIGHT - footerHeight;
  const words = (name: string, height: number) => `${name} · ${(height / MM).toFixed(1)} mm`;
  return (
    <g className="pointer-events-none">
      <Edge
        at={headerHeight}
        textAt={headerHeight + 15 * pixelSize}
        words={words('Header', headerHeight)}
        pixelSize={pixelSize}
      />
      <Edge at={footerTop} textAt={footerTop - 4 * pixelSize} words={words('Footer', footerHeight)} pixelSize={pixelSize} />
    </g>
  );
}

function Edge({ at, textAt, words, pixelSize }: { at: number; textAt: number; words: string; pixelSize: number }) {
  return (
    <>
      <line
        x2={PAGE_WIDTH}
        y1={at}
        y2={at}
        stroke={TEAL}
        strokeWidth={pixelSize}
        strokeDasharray={`${4 * pixelSize} ${3 * pixelSize}`}
        opacity={0.55}
      />
      <text
        x={PAGE_WIDTH - 6 * pixelSize}
        y={textAt}
        textAnchor="end"
        fontSize={11 * pixelSize}
        fontWeight={600}
        fill={TEAL}
        stroke={HALO}
        strokeWidth={3 * pixelSize}
        paintOrder="stroke"
      >
        {words}
      </text>
    </>
  );
}

type HandleProps = Area & { el: LetterheadElement; pixelSize: number; selected: boolean; overReport: boolean };

/**
 * The clickable area of an element. The parent handles its events, because new event handlers on each render would make `memo`
 * useless.
 */
export const Handle = memo(function Handle({ el, pixelSize, selected, overReport, ...area }: HandleProps) {
  return (
    <rect
      {...area}
      data-handle={el.id}
      role="button"
      tabIndex={0}
      aria-label={elementName(el)}
      aria-pressed={selected}
      fill="transparent"
      {...(overReport && { stroke: AMBER, strokeWidth: 1.5 * pixelSize, strokeDasharray: `${3 * pixelSize} ${2 * pixelSize}` })}
      // The selected element already has an outline, so its handle needs no focus ring.
      className={classes(el.locked ? 'cursor-default' : 'cursor-move', selected && 'outline-none')}
    />
  );
});

/** The outline of the selected element, with a corner to resize it. */
export function SelectionOutline({
  el: { id, locked },
  area,
  pixelSize,
}: {
  el: LetterheadElement;
  area: Area;
  pixelSize: number;
}) {
  const gap = 4 * pixelSize;
  const side = 11 * pixelSize;
  const { x, y, width, height } = {
    x: area.x - gap,
    y: area.y - gap,
    width: area.width + 2 * gap,
    height: area.height + 2 * gap,
  };
  return (
    <>
      <rect
        x={x}
        y={y}
        width={width}
        height={height}
        fill="none"
        stroke={TEAL}
        strokeWidth={1.5 * pixelSize}
        strokeDasharray={locked ? `${4 * pixelSize} ${3 * pixelSize}` : undefined}
        className="pointer-events-none"
      />
      {!locked && (
        <rect
          data-resize={id}
          x={x + width - side / 2}
          y={y + height - side / 2}
          width={side}
          height={side}
          rx={2 * pixelSize}
          fill="#ffffff"
          stroke={TEAL}
          strokeWidth={1.5 * pixelSize}
          className="cursor-nwse-resize"
        />
      )}
    </>
  );
}

/** Finds the letterhead element to which an event's target belongs, and whether the target is the corner that resizes it. */
export function findTargetElement(target: EventTarget, { elements }: LetterheadDesign) {
  if (!(target instanceof SVGElement)) return null;
  const { handle, resize } = target.dataset;
  const el = elements.find(({ id }) => id === (resize ?? handle));
  return el ? { el, byCorner: resize !== undefined } : null;
}

export function focusHandle(page: Element | null, id: string) {
  const handles = page?.querySelectorAll<SVGElement>('[data-handle]') ?? [];
  [...handles].find(({ dataset }) => dataset.handle === id)?.focus();
}

export function VerticalGuideLine({ at, pixelSize }: { at: number; pixelSize: number }) {
  return <line x1={at} x2={at} y2={PAGE_HEIGHT} stroke={GUIDE} strokeWidth={pixelSize} className="pointer-events-none" />;
}
