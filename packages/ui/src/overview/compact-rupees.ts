const LAKH = 100_000;
const THOUSAND = 1000;

/** Shortens an amount for the label of a bar: "999", "4.8k", "48k" or "1.5L", where L means lakh (100,000). */
export function compactRupees(paise: number): string {
  const rupees = Math.round(paise / 100);
  const size = Math.abs(rupees);
  if (size >= LAKH) return `${short(rupees / LAKH)}L`;
  return size >= THOUSAND ? `${short(rupees / THOUSAND)}k` : String(rupees);
}

const short = (part: number) => (Math.abs(part) >= 10 ? Math.round(part) : Math.round(part * 10) / 10);
