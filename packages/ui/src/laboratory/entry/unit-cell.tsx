import { Td } from '@orvane/ui-kit';
import { Fragment } from 'react';

/** Shows a unit in a narrow column. The text wraps before "/", and inside a word only if that word is too long. */
export function UnitCell({ unit }: { unit: string }) {
  return (
    <Td className="text-small wrap-anywhere text-muted">
      {unit.split(/(?=\/)/).map((part, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: The parts of a unit such as mg/dL never change their order.
        <Fragment key={place}>
          {place > 0 && <wbr />}
          {part}
        </Fragment>
      ))}
    </Td>
  );
}
