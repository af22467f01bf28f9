/** Spellings that mean exactly the same as the unit beside them. They are in lower case and without spaces. */
const SPELLINGS: readonly (readonly [spelling: RegExp, unit: string])[] = [
  [/μ|mc(?=g)/g, 'u'],
  // 1 g% is 1 g in 100 mL.
  [/g%/g, 'g/dl'],
  // "cumm" is a cubic millimetre, which is a microlitre.
  [/cu?\.?mm|mm3/g, 'ul'],
];

function simplify(unit: string): string {
  // "gm" is replaced before the spaces are removed. Otherwise, "gm L⁻¹" would be read as "g mL⁻¹".
  const plain = unit
    .normalize('NFKC')
    .toLowerCase()
    .replace(/gms?\b/g, 'g')
    .replace(/[\s^]/g, '');
  return SPELLINGS.reduce((text, [spelling, usual]) => text.replace(spelling, usual), plain);
}

/** Whether two units are the same, or only spelled differently, such as "gm%" and "g/dL". A value then means the same in both. */
export const isSameUnit = (one: string, other: string): boolean => one === other || simplify(one) === simplify(other);
