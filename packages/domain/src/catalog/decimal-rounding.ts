/**
 * Rounds a number by its decimal digits, as a person does on paper, and not by its binary form. So 1.005 rounded to two decimals
 * is 1.01.
 */
export function roundHalfAwayFromZero(value: number, decimals: number): number {
  if (!Number.isFinite(value)) return value;
  // A double holds 15 decimal digits reliably. Any further digits are noise: 0.15 * 3 gives 0.44999999999999996.
  const magnitude = Number(Math.abs(value).toPrecision(15));
  if (magnitude >= 1e21) return value;

  // `String` writes numbers below a millionth with an exponent, so they are formatted by `toFixed`.
  const text = magnitude > 0 && magnitude < 1e-6 ? magnitude.toFixed(30) : String(magnitude);
  const [whole = '0', fraction = ''] = text.split('.');
  const kept = BigInt(whole + fraction.slice(0, decimals).padEnd(decimals, '0'));
  const roundsUp = Number(fraction.charAt(decimals)) >= 5;

  const digits = String(roundsUp ? kept + 1n : kept).padStart(decimals + 1, '0');
  const point = digits.length - decimals;
  const rounded = Number(`${digits.slice(0, point)}.${digits.slice(point)}`);
  return value < 0 && rounded !== 0 ? -rounded : rounded;
}
