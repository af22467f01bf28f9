import { LoadProblem, type LoadProblemProps } from '../records/load-problem.tsx';

/** Why a report can't be shown, in its place. */
export function ReportProblem(props: LoadProblemProps) {
  if (props.problem === null) return null;
  return (
    <div role="group" aria-label="Report problem">
      <LoadProblem {...props} />
    </div>
  );
}
