import { LoadProblem, type LoadProblemProps } from '../records/load-problem.tsx';

/** Shows why a report couldn't be loaded, in place of the report. */
export function ReportProblem(props: LoadProblemProps) {
  if (props.problem === null) return null;
  return (
    <div role="group" aria-label="Report problem">
      <LoadProblem {...props} />
    </div>
  );
}
