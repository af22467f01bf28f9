/*
 * Shows a record card, plain and carded sections, and the surface tones, all with fixed content.
 * No state is kept here and the buttons have no handlers. The phone field gets only a default
 * value, so it keeps what is typed by itself.
 */
import {
  Button,
  Hint,
  Pill,
  RecordCard,
  Section,
  SectionCards,
  Surface,
  type SurfaceTone,
  Table,
  Td,
  TextField,
  Th,
} from '../../src/index.ts';
import { Specimen } from '../specimen.tsx';

/**
 * The type refuses a tone that does not exist, but it does not notice one that is left out, so a
 * tone added to SurfaceTone has to be added here by hand. Each entry serves as React key, tone,
 * accessible name and visible text, and so may appear only once.
 */
const TONES: SurfaceTone[] = ['flat', 'paper', 'plain', 'raised', 'recessed'];

/**
 * The facts of the record card cover both kinds of value: the balance is text that is already
 * formatted, the number of invoices a plain number. Each surface is drawn as a section element
 * with a label, which makes it a named region for screen readers.
 */
export function Sections() {
  return (
    <>
      <Specimen name="Record card" className="grid">
        <RecordCard
          label="Client"
          title="Lakeside Hospital"
          aside="since 2021"
          line="Pays monthly · rate list B"
          facts={[
            { label: 'Balance', value: '₹12,400.00' },
            { label: 'Invoices this month', value: 84 },
          ]}
          actions={<Button size="sm">Edit</Button>}
        />
      </Specimen>
      <Specimen name="Sections" className="grid gap-6">
        <Section
          title="Contact"
          hint={<Hint label="Contact">Printed on every invoice.</Hint>}
          actions={<Button size="xs">Edit</Button>}
        >
          <TextField label="Phone" defaultValue="98470 12345" className="w-60" />
        </Section>
        <SectionCards>
          <Section title="In a card">
            <Table>
              <thead>
                <tr>
                  <Th scope="col">Test</Th>
                  <Th scope="col">Status</Th>
                  <Th scope="col" className="text-end">
                    Price
                  </Th>
                </tr>
              </thead>
              <tbody>
                <tr>
                  <Td strong>Haemoglobin</Td>
                  <Td>
                    <Pill tone="ok">Ready</Pill>
                  </Td>
                  <Td end nowrap>
                    ₹120.00
                  </Td>
                </tr>
                <tr>
                  <Td strong>Lipid profile</Td>
                  <Td>
                    <Pill tone="late">Late</Pill>
                  </Td>
                  <Td end nowrap>
                    ₹650.00
                  </Td>
                </tr>
              </tbody>
            </Table>
          </Section>
        </SectionCards>
      </Specimen>
      <Specimen name="Surfaces">
        {TONES.map(tone => (
          <Surface key={tone} tone={tone} as="section" aria-label={tone} className="grid size-28 place-items-center">
            {tone}
          </Surface>
        ))}
      </Specimen>
    </>
  );
}
