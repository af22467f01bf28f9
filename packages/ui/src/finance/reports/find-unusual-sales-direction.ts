/**
 * Returns whether a day's sales are more than 15% above or below the daily average. Compares whole numbers, because rounding
 * errors of fractions would give wrong results at exactly 15%.
 */
export function findUnusualSalesDirection(netPaise: number, totalPaise: number, days: number): 'up' | 'down' | null {
  if (days === 0 || totalPaise <= 0) return null;
  const compared = netPaise * days * 100;
  if (compared > totalPaise * 115) return 'up';
  return compared < totalPaise * 85 ? 'down' : null;
}
