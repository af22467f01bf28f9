/*
 * Draws one ParameterRow for each parameter of a single test that mixes blood count, urine and a
 * very long cholesterol entry. The results go through the real useEntry hook, so the rows show
 * evaluated entries and typing changes them. Props given to Rows are spread last and go to every
 * row alike.
 */
import type { ResultEntry } from '@orvane/contracts';
import { Table } from '@orvane/ui-kit';
import type { EntryPatient } from '../../../src/laboratory/entry/entry-model.ts';
import { ParameterRow, type ParameterRowProps } from '../../../src/laboratory/entry/parameter-row.tsx';
import { useEntry } from '../../../src/laboratory/entry/use-entry.ts';
import { BLOOD_COUNT, copiedTest, parameter, result, rule, URINE } from '../../made-up-bench.ts';
import { at } from '../../made-up-invoices.ts';
import type { Scene } from '../../scene.ts';

/**
 * 12,000 days are almost 33 years, so rules for adults apply.
 */
const WOMAN: EntryPatient = { sex: 'female', ageDays: 12_000, held: true };

/**
 * The rule has no lower limit and an upper one of 2.6. The long name, unit and reference text try
 * out the wrapping in a table with fixed columns.
 */
const LONG = parameter('CHOL', 'Cholesterol in lipoproteins of low density, measured directly (homogeneous enzymatic assay)', {
  unit: 'mmol/L of plasma',
  referenceText: 'Desirable below 2.6, near optimal 2.6 - 3.3, borderline high 3.4 - 4.1, high 4.1 - 4.9, very high from 4.9 on',
  rules: [rule(null, 2.6)],
});

const TEST = copiedTest('ALL', 'All kinds', [...BLOOD_COUNT.parameters, ...URINE.parameters, LONG]);

const QUESTION = { onConfirm() {}, onCancel() {} };

type RowsProps = Partial<ParameterRowProps> & { results: ResultEntry[] };

function Rows({ results, ...props }: RowsProps) {
  const entry = useEntry(TEST, results, WOMAN);
  return (
    <Table aria-label="Values" className="table-fixed">
      <tbody>
        {entry.parameters.map(({ code }) => {
          // A parameter without an evaluated entry gives undefined here, and its row is left out.
          const evaluated = entry.evaluated.get(code);
          // MCV alone gets a question and SUGAR alone a previous value in words. A prop from the
          // scene overrides these for all rows, even when it is undefined.
          return (
            evaluated && (
              <ParameterRow
                key={code}
                testId="1"
                entry={evaluated}
                previous={{ value: code === 'SUGAR' ? 'Trace' : '12.5', placedAt: at('10:00', '2026-11-03') }}
                timeZone="Asia/Kolkata"
                editable
                onText={text => entry.setValue(code, text)}
                asking={code === 'MCV' ? QUESTION : undefined}
                sex={WOMAN.sex}
                {...props}
              />
            )
          );
        })}
      </tbody>
    </Table>
  );
}

/**
 * These values cover the awkward cases. '4o' ends in a letter and is not a number, MICRO has two
 * lines, and CHOL at 3.1 is above its limit of 2.6 but is marked normal by hand.
 */
const RESULTS = [
  result('HB', '6.2'),
  result('RBC', '0.41'),
  result('PCV', '4o'),
  result('MCV', '12', { calculatedOverride: true }),
  result('MCH', '31', { calculatedOverride: true, markOverride: 'high' }),
  result('RDW', '14'),
  result('SUGAR', 'Trace'),
  result('MICRO', 'Pus cells 2 - 4 /HPF\nNo casts or crystals'),
  result('CHOL', '3.1', { markOverride: 'normal' }),
];

export const Typed: Scene = { shows: () => <Rows results={RESULTS} /> };

export const Empty: Scene = { shows: () => <Rows results={[]} /> };

/**
 * The question on MCV stays, since this scene doesn't override asking.
 */
export const ReadOnly: Scene = {
  shows: () => <Rows results={RESULTS} editable={false} showNoCheck={false} />,
};

/**
 * Every row gets the released value '6.2'. Only HB still has that value, so the other filled rows
 * differ from it. The undefined asking takes the question away from MCV.
 */
export const Revised: Scene = { shows: () => <Rows results={RESULTS} released="6.2" asking={undefined} /> };
