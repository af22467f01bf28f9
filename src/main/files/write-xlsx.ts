/*
 * Builds the parts of an XLSX package as XML strings and hands them to `pack` in one list. Sheet
 * names, part names and relationship ids are all derived from a section's position in `sections`,
 * so the lists must keep the same order. If one worksheet fails, the promise rejects before
 * anything is packed.
 */
import type { TabularReport } from '@orvane/contracts';
import { CONTENT_TYPES, MAIN, PACKAGE_REL, REL, XML } from './namespaces.ts';
import { pack } from './pack.ts';
import { sheetName } from './sheet-name.ts';
import { STYLES } from './styles.ts';
import { worksheet } from './worksheet.ts';
import { escapeXml } from './xml.ts';

const SPREADSHEET = 'application/vnd.openxmlformats-officedocument.spreadsheetml';

/** A workbook with one sheet for each section of the report. */
export async function writeXlsx({ sections }: Pick<TabularReport, 'sections'>): Promise<Uint8Array> {
  // One set is passed to each call of `sheetName`, in section order, so that a later name can take
  // the earlier ones into account. Excel doesn't accept two sheets with the same name.
  const taken = new Set<string>();
  const names = sections.map(({ heading }, index) => sheetName(heading, index, taken));
  const sheets: { name: string; text: string }[] = [];
  for (const [index, section] of sections.entries()) {
    sheets.push({ name: `xl/worksheets/sheet${index + 1}.xml`, text: await worksheet(section) });
  }
  return pack([
    { name: '[Content_Types].xml', text: contentTypes(sheets.map(({ name }) => name)) },
    { name: '_rels/.rels', text: relationships([['officeDocument', 'xl/workbook.xml']]) },
    { name: 'xl/workbook.xml', text: workbook(names) },
    {
      name: 'xl/_rels/workbook.xml.rels',
      text: relationships([
        ...names.map((_, index): Relationship => ['worksheet', `worksheets/sheet${index + 1}.xml`]),
        ['styles', 'styles.xml'],
      ]),
    },
    { name: 'xl/styles.xml', text: STYLES },
    ...sheets,
  ]);
}

function contentTypes(sheets: string[]): string {
  // Each part needs its own override, because the default for "xml" is only the general type. For
  // example, `xl/styles.xml` with `styles` gets the type `SPREADSHEET` + ".styles+xml".
  const parts = [['xl/workbook.xml', 'sheet.main'], ['xl/styles.xml', 'styles'], ...sheets.map(name => [name, 'worksheet'])];
  return [
    `${XML}<Types xmlns="${CONTENT_TYPES}">`,
    '<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>',
    '<Default Extension="xml" ContentType="application/xml"/>',
    ...parts.map(([name, type]) => `<Override PartName="/${name}" ContentType="${SPREADSHEET}.${type}+xml"/>`),
    '</Types>',
  ].join('');
}

type Relationship = [type: 'officeDocument' | 'worksheet' | 'styles', target: string];

/** Writes a list of relationships between the workbook's parts. Their ids are "rId1", "rId2" and so on. */
function relationships(targets: Relationship[]): string {
  const lines = targets.map(
    ([type, target], index) => `<Relationship Id="rId${index + 1}" Type="${REL}/${type}" Target="${target}"/>`,
  );
  return `${XML}<Relationships xmlns="${PACKAGE_REL}">${lines.join('')}</Relationships>`;
}

function workbook(names: string[]): string {
  // The ids must match those that `relationships` gives by position. With two sections, the sheets
  // are rId1 and rId2, and the styles, listed last, are rId3. Listing the styles first would shift
  // each sheet's id by one.
  const sheets = names.map((name, index) => `<sheet name="${escapeXml(name)}" sheetId="${index + 1}" r:id="rId${index + 1}"/>`);
  return `${XML}<workbook xmlns="${MAIN}" xmlns:r="${REL}"><sheets>${sheets.join('')}</sheets></workbook>`;
}
