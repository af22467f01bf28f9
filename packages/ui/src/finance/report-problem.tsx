import { LoadProblem, type LoadProblemProps } from '../admin/kit/load-problem.tsx';

/** Why a report can't be shown, in its place. */
export function ReportProblem(props: LoadProblemProps) {
  if (props.problem === null) return null;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for the fields of a form
    <div role="group" aria-label="Report problem">
      <LoadProblem {...props} />
    </div>
  );
}
