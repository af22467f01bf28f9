/*
 * Draws one audit entry in full: a card with its facts and the filter buttons, and below it what
 * the action changed. The entry and the callbacks come from the parent; nothing is loaded or kept
 * in state here. Changes to a patient become a table with before and after, and changes to other
 * records become a list of sentences.
 */
import type { AuditEntry } from '@orvane/contracts';
import { ownValue } from '@orvane/domain';
import { Button, RecordCard, Section, Table, Td, Th } from '@orvane/ui-kit';
import { changeWords, type FieldChange, listFieldsBeforeAndAfter, WITHHELD } from './audit-changes.ts';
import { actionText, RECORD_TYPES, whenText, whereText, whoText } from './audit-words.ts';

/**
 * The callbacks take no arguments, so the parent must bind them to the same entry that it passes
 * in.
 */
type OpenEntryProps = { entry: AuditEntry; onOnlyPerson: () => void; onOnlyRecord: () => void };

/** All details of one audit entry, with buttons that filter the log by its person or its record. */
export function OpenEntry({ entry, onOnlyPerson, onOnlyRecord }: OpenEntryProps) {
  // The reason is listed only if there is one, and a record type without a label is shown as its
  // raw value.
  const { targetType, reason, actorId } = entry;
  return (
    <div className="grid gap-4">
      <RecordCard
        label="Audit entry card"
        title={actionText(entry)}
        line={`${whoText(entry)} · ${whereText(entry)}`}
        facts={[
          { label: 'When', value: whenText(entry) },
          { label: 'Record', value: ownValue(RECORD_TYPES, targetType) ?? targetType },
          ...(reason ? [{ label: 'Reason', value: reason }] : []),
        ]}
        actions={
          <div role="group" aria-label="Narrow the list" className="flex flex-wrap gap-2">
            {actorId !== null && (
              <Button size="sm" onClick={onOnlyPerson}>
                Only {whoText(entry)}
              </Button>
            )}
            <Button size="sm" onClick={onOnlyRecord}>
              Only this record
            </Button>
          </div>
        }
      />
      <Section title="What changed">
        <Changed entry={entry} />
      </Section>
    </div>
  );
}

function Changed({ entry }: { entry: AuditEntry }) {
  // This check must come first. Otherwise withheld values could be presented as if nothing had
  // changed.
  if (entry.valuesWithheld) return <p>{WITHHELD}</p>;
  const { kind, fields } = listFieldsBeforeAndAfter(entry);
  if (fields.length === 0) return <p className="text-muted">Nothing but the action itself.</p>;
  if (kind === 'patient') return <BeforeAndAfter fields={fields} />;
  return (
    <ul className="grid gap-1">
      {fields.map(change => (
        <li key={change.field} className="wrap-anywhere">
          <b>{change.field}</b>: {changeWords(change)}
        </li>
      ))}
    </ul>
  );
}

/**
 * The field's name is the row's key, so it must not occur twice in one entry. A missing value
 * leaves its cell empty.
 */
function BeforeAndAfter({ fields }: { fields: readonly FieldChange[] }) {
  return (
    <Table aria-label="Before and after">
      <thead>
        <tr>
          <Th scope="col" className="text-start">
            <span className="sr-only">Field</span>
          </Th>
          <Th scope="col" className="text-start">
            Before
          </Th>
          <Th scope="col" className="text-start">
            After
          </Th>
        </tr>
      </thead>
      <tbody>
        {fields.map(({ field, before, after }) => {
          // Bold marks a value that was replaced by another. If only one side exists, as when a
          // field is first filled in, neither cell is bold.
          const isChanged = before !== undefined && after !== undefined && before !== after;
          return (
            <tr key={field}>
              <Td className="text-muted">{field}</Td>
              <Td strong={isChanged} className="wrap-anywhere">
                {before}
              </Td>
              <Td strong={isChanged} className="wrap-anywhere">
                {after}
              </Td>
            </tr>
          );
        })}
      </tbody>
    </Table>
  );
}
