// Shares of an amount of money. Everything is whole paise and whole basis points (10000 is 100 per cent), and each
// share is rounded once, from the exact product: a large amount times its basis points passes what a number holds.

/** The quotient rounded to the nearest whole number, a half up; for a numerator of 0 or more. */
export function divideHalfUp(numerator: number | bigint, denominator: number | bigint): number {
  const n = BigInt(numerator);
  const d = BigInt(denominator);
  return Number((2n * n + d) / (2n * d));
}

/** A share of an amount, to the paisa. */
export function percentOf(paise: number, basisPoints: number): number {
  return divideHalfUp(BigInt(paise) * BigInt(basisPoints), 10_000n);
}

/** A share of an amount, to the whole rupee: never by way of an amount already rounded to the paisa. */
export function percentOfToRupee(paise: number, basisPoints: number): number {
  return 100 * divideHalfUp(BigInt(paise) * BigInt(basisPoints), 1_000_000n);
}
