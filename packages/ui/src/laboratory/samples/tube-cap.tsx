/** The cap colours of the usual sample containers. The first pattern that matches the name of the sample type decides. */
const CAPS: readonly [contains: RegExp, colour: string][] = [
  [/edta/i, '#8a6fd1'],
  [/citrate/i, '#7fb2e5'],
  [/fluoride/i, '#9aa3a8'],
  [/heparin/i, '#4f9a5b'],
  [/serum|clot/i, '#d4a72c'],
  [/urine/i, '#f0d264'],
  [/stool|faec|fec/i, '#8a6a4a'],
];

export const capColour = (sampleType: string): string | null => CAPS.find(([contains]) => contains.test(sampleType))?.[1] ?? null;

/** A small picture of a sample tube with its real cap colour. Screen readers skip it, so show the sample's name beside it. */
export function TubeCap({ sampleType }: { sampleType: string }) {
  return (
    <span
      aria-hidden="true"
      className="inline-block h-4.5 w-3 shrink-0 rounded-t-[2px] rounded-b-[6px] border border-ink/25"
      style={{ background: capColour(sampleType) ?? undefined }}
    />
  );
}
