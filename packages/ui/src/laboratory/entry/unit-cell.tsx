import { Td } from '@orvane/ui-kit';
import { Fragment } from 'react';

/** A value's unit in a narrow column: it breaks before "/", never inside a word that has room. */
export function UnitCell({ unit }: { unit: string }) {
  return (
    <Td className="text-small wrap-anywhere text-muted">
      {unit.split(/(?=\/)/).map((part, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: The parts of a unit keep their places.
        <Fragment key={place}>
          {place > 0 && <wbr />}
          {part}
        </Fragment>
      ))}
    </Td>
  );
}
