// What the designer draws over the page: the edges of header and footer, and a handle for each element.
import { type LetterheadDesign, type LetterheadElement, MM } from '@orvane/contracts';
import { PAGE_HEIGHT, PAGE_WIDTH, PX } from '@orvane/templates';
import { classes } from '@orvane/ui-kit';
import type { KeyboardEvent, PointerEvent } from 'react';
import { elementName } from './element-names.ts';

const TEAL = '#0b6b6b';
/** Over the report. */
const AMBER = '#a14a00';
const GUIDE = '#c2185b';
const HALO = '#e3f1f0';

interface Area {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Where an element is taken hold of; `height` is how far down it reaches. A line is too thin to be hit by itself. */
export function hitArea({ kind, x, y, w }: LetterheadElement, height: number): Area {
  const reach = kind === 'line' ? 6 * PX : 0;
  return { x, y: y - reach, width: Math.max(0, w), height: Math.max(0, height + 2 * reach) };
}

// `dot` is a screen pixel in points, so that every mark looks the same at each zoom.

export function PageEdges({ design: { headerHeight, footerHeight }, dot }: { design: LetterheadDesign; dot: number }) {
  const footerTop = PAGE_HEIGHT - footerHeight;
  const words = (name: string, height: number) => `${name} · ${(height / MM).toFixed(1)} mm`;
  return (
    <g className="pointer-events-none">
      <Edge at={headerHeight} textAt={headerHeight + 15 * dot} words={words('Header', headerHeight)} dot={dot} />
      <Edge at={footerTop} textAt={footerTop - 4 * dot} words={words('Footer', footerHeight)} dot={dot} />
    </g>
  );
}

function Edge({ at, textAt, words, dot }: { at: number; textAt: number; words: string; dot: number }) {
  return (
    <>
      <line
        x2={PAGE_WIDTH}
        y1={at}
        y2={at}
        stroke={TEAL}
        strokeWidth={dot}
        strokeDasharray={`${4 * dot} ${3 * dot}`}
        opacity={0.55}
      />
      <text
        x={PAGE_WIDTH - 6 * dot}
        y={textAt}
        textAnchor="end"
        fontSize={11 * dot}
        fontWeight={600}
        fill={TEAL}
        stroke={HALO}
        strokeWidth={3 * dot}
        paintOrder="stroke"
      >
        {words}
      </text>
    </>
  );
}

type HandleProps = {
  el: LetterheadElement;
  area: Area;
  dot: number;
  selected: boolean;
  overReport: boolean;
  onPress: (event: PointerEvent<SVGElement>) => void;
  onKey: (event: KeyboardEvent<SVGElement>) => void;
};

export function Handle({ el, area, dot, selected, overReport, onPress, onKey }: HandleProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: part of the drawing, where no HTML button can stand
    <rect
      {...area}
      data-handle={el.id}
      role="button"
      tabIndex={0}
      aria-label={elementName(el)}
      aria-pressed={selected}
      fill="transparent"
      {...(overReport && { stroke: AMBER, strokeWidth: 1.5 * dot, strokeDasharray: `${3 * dot} ${2 * dot}` })}
      onPointerDown={onPress}
      onKeyDown={onKey}
      // The selected one has its own outline.
      className={classes(el.locked ? 'cursor-default' : 'cursor-move', selected && 'outline-none')}
    />
  );
}

type SelectionProps = { area: Area; locked: boolean; dot: number; onPress: (event: PointerEvent<SVGElement>) => void };

/** The outline of the selected element, with the corner by which it is resized. */
export function Selection({ area, locked, dot, onPress }: SelectionProps) {
  const gap = 4 * dot;
  const right = area.x + area.width + gap;
  const bottom = area.y + area.height + gap;
  const side = 11 * dot;
  return (
    <>
      <rect
        x={area.x - gap}
        y={area.y - gap}
        width={area.width + 2 * gap}
        height={area.height + 2 * gap}
        fill="none"
        stroke={TEAL}
        strokeWidth={1.5 * dot}
        strokeDasharray={locked ? `${4 * dot} ${3 * dot}` : undefined}
        className="pointer-events-none"
      />
      {!locked && (
        // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard has the fields of width and height for it
        <rect
          data-resize=""
          x={right - side / 2}
          y={bottom - side / 2}
          width={side}
          height={side}
          rx={2 * dot}
          fill="#ffffff"
          stroke={TEAL}
          strokeWidth={1.5 * dot}
          onPointerDown={onPress}
          // The element's handle keeps the keyboard.
          onMouseDown={event => event.preventDefault()}
          className="cursor-nwse-resize"
        />
      )}
    </>
  );
}

export function GuideLine({ at, dot }: { at: number; dot: number }) {
  return <line x1={at} x2={at} y2={PAGE_HEIGHT} stroke={GUIDE} strokeWidth={dot} className="pointer-events-none" />;
}
