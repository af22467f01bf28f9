import { Button } from '@orvane/ui-kit';
import { CellText } from '../../records/cells.tsx';
import { formatRupees, keepNumberCharacters } from '../../words/money-text.ts';
import { differenceText, type RateUnit, rateAmount, reading, type TypedRate } from './rates.ts';

const UNITS: readonly { unit: RateUnit; name: string }[] = [
  { unit: '₹', name: 'Own price in rupees' },
  { unit: '%', name: 'Percent off' },
];

type RateFieldProps = {
  value: TypedRate;
  listPricePaise: number | null;
  readOnly: boolean;
  onChange: (value: TypedRate) => void;
};

/** The field where the user types a client's rate: a price or a discount in per cent. It also shows the resulting price. */
export function RateField({ value, listPricePaise, readOnly, onChange }: RateFieldProps) {
  const read = reading(value, listPricePaise);
  function type(text: string) {
    // A unit typed with the number replaces the selected one: "10%" is 10 per cent, even if ₹ was selected.
    const unit = UNITS.find(({ unit }) => text.includes(unit))?.unit ?? value.unit;
    onChange({ unit, typed: keepNumberCharacters(text) });
  }
  const listPrice = listPricePaise === null ? undefined : String(listPricePaise / 100);
  return (
    <div className="grid gap-1">
      <div className="flex items-center gap-1">
        {UNITS.map(({ unit, name }) => (
          <Button
            key={unit}
            size="sm"
            variant={unit === value.unit ? 'soft' : 'default'}
            // The selected button has the same background as the edited row, so it needs a border.
            className={unit === value.unit ? 'border-accent!' : undefined}
            aria-label={name}
            aria-pressed={unit === value.unit}
            title={name}
            disabled={readOnly}
            onClick={() => unit !== value.unit && onChange({ unit, typed: '' })}
          >
            {unit}
          </Button>
        ))}
        <CellText
          label="Client’s rate"
          value={value.typed}
          inputMode="decimal"
          readOnly={readOnly}
          placeholder={value.unit === '%' ? '10' : listPrice}
          className="text-end"
          onChange={event => type(event.target.value)}
        />
      </div>
      {'problem' in read ? (
        <p className="text-small text-warn">{read.problem}</p>
      ) : (
        <Amounts amountPaise={rateAmount(read.rate, listPricePaise)} listPricePaise={listPricePaise} />
      )}
    </div>
  );
}

function Amounts({ amountPaise, listPricePaise }: { amountPaise: number | null; listPricePaise: number | null }) {
  if (amountPaise === null) return null;
  return (
    <p className="flex flex-wrap justify-end gap-x-2 text-small tabular-nums">
      <span className="text-muted">= {formatRupees(amountPaise)}</span>
      <ListPriceDifference listPricePaise={listPricePaise} amountPaise={amountPaise} />
    </p>
  );
}

/** How much the client's price is below the list price. */
export function ListPriceDifference({
  listPricePaise,
  amountPaise,
}: {
  listPricePaise: number | null;
  amountPaise: number | null;
}) {
  const words = differenceText(listPricePaise, amountPaise);
  return words && <span className="text-small text-ok">{words}</span>;
}
