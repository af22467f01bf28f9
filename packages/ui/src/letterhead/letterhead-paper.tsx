// Draws a letterhead on a white page, exactly as the PDF shows it.
import {
  type LetterheadBox,
  type LetterheadPathBox,
  type LetterheadTextBox,
  letterheadBaseline,
  PAGE_HEIGHT,
  PAGE_WIDTH,
} from '@orvane/templates';
import { Fragment, memo, type PointerEventHandler, type ReactNode, useId } from 'react';
import { letterheadRuns } from './screen-faces.ts';

/** Returns the address of a picture, or null while the picture isn't loaded. */
export type PictureUrl = (assetId: string) => string | null;

type LetterheadPaperProps = {
  boxes: readonly LetterheadBox[];
  pictureUrl: PictureUrl;
  /** The width in pixels. Without it, the page is as wide as its parent. */
  width?: number;
  title?: string;
  /** SVG elements drawn on top of the letterhead. Their coordinates are in points. */
  children?: ReactNode;
  onPointerDown?: PointerEventHandler;
};

export function LetterheadPaper({
  boxes,
  pictureUrl,
  width,
  title = 'Letterhead',
  children,
  onPointerDown,
}: LetterheadPaperProps) {
  const id = useId();
  return (
    <figure aria-label={title}>
      <svg
        role="presentation"
        viewBox={`0 0 ${PAGE_WIDTH} ${PAGE_HEIGHT}`}
        width={width}
        height={width && (width * PAGE_HEIGHT) / PAGE_WIDTH}
        onPointerDown={onPointerDown}
        // Digits may differ in width here, as on paper. Elsewhere in the application, all digits are equally wide.
        className="block overflow-hidden normal-nums"
      >
        <rect width={PAGE_WIDTH} height={PAGE_HEIGHT} fill="#ffffff" />
        {boxes.map((box, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: The boxes are drawn in order and keep no state.
          <LetterBox key={place} id={`${id}-${place}`} box={box} pictureUrl={pictureUrl} />
        ))}
        {children}
      </svg>
    </figure>
  );
}

type LetterBoxProps = {
  /** An id that is unique on the screen, for SVG definitions such as patterns. */
  id: string;
  box: LetterheadBox;
  pictureUrl: PictureUrl;
};

/**
 * Compares boxes by content, because each change of the design creates new objects for all boxes. Otherwise a drag would redraw
 * all of them.
 */
const isSame = (before: LetterBoxProps, now: LetterBoxProps): boolean =>
  before.id === now.id && before.pictureUrl === now.pictureUrl && JSON.stringify(before.box) === JSON.stringify(now.box);

export const LetterBox = memo(function LetterBox({ id, box, pictureUrl }: LetterBoxProps) {
  switch (box.kind) {
    case 'text':
      return <LetterLine box={box} />;
    case 'image': {
      const { x, y, width, height, opacity } = box;
      const url = pictureUrl(box.assetId);
      if (url === null) return null;
      // biome-ignore lint/plugin: an image can't run scripts or open pages
      return <image href={url} x={x} y={y} width={width} height={height} opacity={opacity} preserveAspectRatio="xMidYMid meet" />;
    }
    case 'rect': {
      const { x, y, width, height, fill, opacity } = box;
      return (
        <rect
          x={x}
          y={y}
          width={width}
          height={height}
          fill={fill}
          opacity={opacity}
          rx={Math.min(box.radius, width / 2, height / 2)}
        />
      );
    }
    case 'path':
      return <LetterPath id={id} box={box} />;
  }
}, isSame);

const ANCHOR = {
  left: { anchor: 'start', share: 0 },
  center: { anchor: 'middle', share: 0.5 },
  right: { anchor: 'end', share: 1 },
} as const;

/** Draws one line of text. The layout has already broken the text into lines. */
export function LetterLine({ box }: { box: LetterheadTextBox }) {
  const { x, y, width, text, font, size, align, colour, opacity } = box;
  const { anchor, share } = ANCHOR[align];
  return (
    <text
      x={x + width * share}
      y={y + letterheadBaseline(font, size)}
      textAnchor={anchor}
      fontSize={size}
      fill={colour}
      opacity={opacity}
      textRendering="geometricPrecision"
      className="whitespace-pre"
    >
      {letterheadRuns(text, font).map(({ text: words, face }, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: The pieces of a text are drawn in order and keep no state.
        <tspan key={place} fontFamily={`'${face.family}'`} fontWeight={face.weight} fontStyle={face.style}>
          {words}
        </tspan>
      ))}
    </text>
  );
}

/** Draws a shape and its pattern, which repeats within the shape's outline. */
export function LetterPath({ id, box }: { id: string; box: LetterheadPathBox }) {
  const { path, bounds, fill, opacity, pattern } = box;
  const shape = <path d={path} fill={fill} opacity={opacity} />;
  if (!pattern || pattern.tile.width <= 0 || pattern.tile.height <= 0) return shape;
  const { tile, colour, opacity: patternOpacity } = pattern;
  return (
    <Fragment>
      {shape}
      <defs>
        <pattern
          id={`${id}-tile`}
          patternUnits="userSpaceOnUse"
          x={bounds.x}
          y={bounds.y}
          width={tile.width}
          height={tile.height}
        >
          <path d={tile.path} fill={colour} />
        </pattern>
        <clipPath id={`${id}-shape`}>
          <path d={path} />
        </clipPath>
      </defs>
      <rect {...bounds} fill={`url(#${id}-tile)`} opacity={patternOpacity} clipPath={`url(#${id}-shape)`} />
    </Fragment>
  );
}
