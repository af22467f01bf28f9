/*
 * Turns the package form's current values into warnings, including changes that aren't saved yet.
 * `listPackageWarnings` builds a package from the form and passes it to `packageChecks` with the
 * catalog and the other packages. It then words the results in a fixed order: price, deactivated
 * tests, overlaps. The component shows these lines, or a single sentence if there are none.
 */
import type { CatalogTest, Package } from '@orvane/contracts';
import { packageChecks } from '@orvane/domain';
import { Pill } from '@orvane/ui-kit';
import { priceText } from '../price-text.ts';
import { type PackageForm, typedPrice } from './package-form.ts';

type PackageCheckListProps = {
  form: PackageForm;
  /** The saved package, or undefined for a new one. */
  pkg: Package | undefined;
  tests: readonly CatalogTest[];
  packages: readonly Package[];
};

/** Lists what the user should check before the package is sold. None of these warnings prevents saving. */
export function PackageCheckList(props: PackageCheckListProps) {
  const lines = listPackageWarnings(props);
  if (lines.length === 0)
    return <p>Priced below its tests bought alone, every test active, and no other package shares its tests.</p>;
  return (
    <ul className="grid gap-2">
      {lines.map(({ kind, text }) => (
        <li key={text} className="flex items-baseline gap-2">
          <span className="w-16 shrink-0">
            <Pill tone="soon">{kind}</Pill>
          </span>
          <span className="min-w-0 wrap-anywhere">{text}</span>
        </li>
      ))}
    </ul>
  );
}

type CheckLine = { kind: 'Price' | 'Test off' | 'Overlap'; text: string };

export function listPackageWarnings({ form, pkg, tests, packages }: PackageCheckListProps): CheckLine[] {
  // While the price box holds no valid amount, the checks use the saved price, or 0 for a new
  // package. A typed 0 is kept, because `??` replaces only null and undefined.
  const pricePaise = typedPrice(form) ?? pkg?.pricePaise ?? 0;
  // The package is passed as active even if the saved one is deactivated.
  const checked = { id: pkg?.id ?? '', active: true, pricePaise, testIds: [...form.testIds] };
  const { alonePaise, aboveAlonePaise, inactiveTestIds, overlaps } = packageChecks(checked, tests, packages);
  const contentOf = (id: string) => tests.find(test => test.id === id)?.content;
  const lines: CheckLine[] = [];
  if (aboveAlonePaise !== null)
    lines.push({
      kind: 'Price',
      text: `${priceText(aboveAlonePaise)} more than buying the tests alone (${priceText(alonePaise)}). Patients would pay less without the package.`,
    });
  for (const id of inactiveTestIds) {
    const content = contentOf(id);
    const name = content ? `${content.name} (${content.shortCode})` : 'a test no longer listed';
    lines.push({
      kind: 'Test off',
      text: `${name} is deactivated. The package is offered without it until it is activated or taken out.`,
    });
  }
  for (const { packageId, testIds } of overlaps) {
    const other = packages.find(({ id }) => id === packageId);
    const shared = testIds.length === 1 ? 'this test' : `these ${testIds.length} tests`;
    // A shared test missing from `tests` appears as "?", so the number of codes still matches the
    // count in `shared`.
    const codes = testIds.map(id => contentOf(id)?.shortCode ?? '?').join(', ');
    lines.push({
      kind: 'Overlap',
      text: `${other?.name} (${other?.shortCode}) has ${shared} too: ${codes}. Two packages may share tests; reception sees both.`,
    });
  }
  return lines;
}
