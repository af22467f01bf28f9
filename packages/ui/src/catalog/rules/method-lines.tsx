import type { CatalogParameter } from '@orvane/contracts';

type MethodLinesProps = {
  parameter: Pick<
    CatalogParameter,
    'unit' | 'unitAssumed' | 'method' | 'methodAssumed' | 'referenceText' | 'referenceTextAssumed'
  >;
};

/**
 * Marks a value that was only assumed in the master catalog, from which labs copy tests. Nobody at this lab has confirmed the
 * value yet.
 */
export const Assumed = () => <span className="text-small text-warn">Assumed</span>;

/** Shows a parameter's unit, method and reference text, which the user needs to judge its limits. */
export function MethodLines({ parameter }: MethodLinesProps) {
  const lines = [
    { label: 'Unit', value: parameter.unit, assumed: parameter.unitAssumed },
    { label: 'Method', value: parameter.method, assumed: parameter.methodAssumed },
    { label: 'Reference text', value: parameter.referenceText, assumed: parameter.referenceTextAssumed },
  ];
  return (
    <div className="mb-3 grid gap-0.5 text-small">
      {lines.map(({ label, value, assumed }) => (
        <p key={label} className="wrap-anywhere whitespace-pre-line">
          <span className="text-muted">{label}:</span> {value || 'none'} {assumed && <Assumed />}
        </p>
      ))}
    </div>
  );
}
