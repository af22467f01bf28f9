/**
 * Whether a day's sales lie more than 15% off those of the average day. Whole numbers are compared: as fractions a day at the
 * very bound would often count as past it.
 */
export function dayTrend(netPaise: number, totalPaise: number, days: number): 'up' | 'down' | null {
  if (days === 0 || totalPaise <= 0) return null;
  const compared = netPaise * days * 100;
  if (compared > totalPaise * 115) return 'up';
  return compared < totalPaise * 85 ? 'down' : null;
}
