import { classes } from '@orvane/ui-kit';

/**
 * The logo shows nine circles, which stand for the small holes of a lab plate (wells). If the logo is smaller than this, in px,
 * the circles are drawn larger and without an outline, so that they are easy to see.
 */
const SMALL_BELOW = 48;
const WELLS = [0, 1, 2].flatMap(row =>
  [0, 1, 2].map(column => ({ key: `${row}${column}`, x: 13 + column * 11, y: 13 + row * 11 })),
);
/** The circles of the logo that are blue instead of white, by row and column. */
const POSITIVE = new Set(['02', '11', '20']);

type WellPlateMarkProps = { size?: number; decorative?: boolean };

/**
 * The application's logo, a plate with nine wells. Its colours don't change with the theme, so that it is visible on dark and
 * light backgrounds.
 */
export function WellPlateMark({ size = 32, decorative = false }: WellPlateMarkProps) {
  const isLarge = size >= SMALL_BELOW;
  return (
    <svg
      role="img"
      aria-label="Orvane"
      aria-hidden={decorative}
      width={size}
      height={size}
      viewBox="0 0 48 48"
      className="shrink-0"
    >
      <rect width="48" height="48" rx={isLarge ? 9 : 11} fill="#0f2d39" />
      {isLarge && <rect x="4.5" y="4.5" width="39" height="39" rx="6" fill="none" stroke="#3d6a7b" />}
      {WELLS.map(({ key, x, y }) => (
        <circle
          key={key}
          cx={x}
          cy={y}
          r={isLarge ? 3.6 : 4.4}
          fill={POSITIVE.has(key) ? '#5cc3e0' : '#dcebf0'}
          stroke={isLarge ? '#3d6a7b' : 'none'}
        />
      ))}
    </svg>
  );
}

export const BRAND_SIZES = {
  inline: { mark: 32, row: 'gap-2', logo: 'size-8', name: 'text-body font-bold' },
  hero: {
    mark: 88,
    row: 'gap-5',
    logo: 'max-h-24 max-w-80',
    name: 'font-title text-[3rem] leading-none font-semibold tracking-tight',
  },
} as const;

type BrandMarkProps = { name?: string; logo?: string | undefined; className?: string; size?: keyof typeof BRAND_SIZES };

export function BrandMark({ name = 'Orvane', logo, className, size = 'inline' }: BrandMarkProps) {
  const look = BRAND_SIZES[size];
  return (
    <div className={classes('flex min-w-0 items-center', look.row, className)}>
      {logo ? (
        <img src={logo} alt="" className={classes('object-contain', look.logo)} />
      ) : (
        <WellPlateMark size={look.mark} decorative />
      )}
      <span title={name} className={classes('truncate', look.name)}>
        {name}
      </span>
    </div>
  );
}
