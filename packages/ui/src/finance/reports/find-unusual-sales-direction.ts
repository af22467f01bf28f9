/**
 * Returns null if the day's sales are within 15% of the daily average. Compares whole numbers, because fractions cause rounding
 * errors.
 */
export function findUnusualSalesDirection(netPaise: number, totalPaise: number, days: number): 'up' | 'down' | null {
  if (days === 0 || totalPaise <= 0) return null;
  const compared = netPaise * days * 100;
  if (compared > totalPaise * 115) return 'up';
  return compared < totalPaise * 85 ? 'down' : null;
}
