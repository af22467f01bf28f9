/** Spellings that mean exactly the same as the unit beside them. They are in lower case and without spaces. */
const SPELLINGS: readonly (readonly [spelling: RegExp, unit: string])[] = [
  [/μ|mc(?=g)/g, 'u'],
  // "ng mL⁻¹" also contains "gm", but isn't "ng L⁻¹".
  [/gms?(?![a-z])/g, 'g'],
  // 1 g% is 1 g in 100 mL.
  [/g%/g, 'g/dl'],
  // "cumm" is a cubic millimetre, which is a microlitre.
  [/cu?\.?mm|mm3/g, 'ul'],
];

function simplify(unit: string): string {
  const plain = unit.normalize('NFKC').toLowerCase().replace(/[\s^]/g, '');
  return SPELLINGS.reduce((text, [spelling, usual]) => text.replace(spelling, usual), plain);
}

/** Whether two units are the same, or only spelled differently, such as "gm%" and "g/dL". A value then means the same in both. */
export const isSameUnit = (one: string, other: string): boolean => one === other || simplify(one) === simplify(other);
