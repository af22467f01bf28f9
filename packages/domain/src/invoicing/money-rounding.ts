// Calculates shares of an amount in whole paise and whole basis points (10000 is 100 per cent). An amount times basis points can
// be too large for a number, so bigint is used. Each share is rounded only once.

/** Divides and rounds to the nearest whole number; 0.5 is rounded up. The numerator must be 0 or more. */
export function divideHalfUp(numerator: number | bigint, denominator: number | bigint): number {
  const n = BigInt(numerator);
  const d = BigInt(denominator);
  return Number((2n * n + d) / (2n * d));
}

export function percentOf(paise: number, basisPoints: number): number {
  return divideHalfUp(BigInt(paise) * BigInt(basisPoints), 10_000n);
}

/** A share of an amount, rounded to the rupee. Rounding it to the paisa first could change the result. */
export function percentOfToRupee(paise: number, basisPoints: number): number {
  return 100 * divideHalfUp(BigInt(paise) * BigInt(basisPoints), 1_000_000n);
}
