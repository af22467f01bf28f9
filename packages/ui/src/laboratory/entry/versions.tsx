/*
 * Renders a test's version history as a column of cards. `Versions` builds the draft card itself
 * and passes each released version to `Released`, and both put their content into `Card`, which
 * supplies the frame. Nothing is stored here: all that is shown comes from the view, with times
 * worked out for the given time zone.
 */
import type { LabTestView } from '@orvane/application';
import { localParts, type ReleasedVersion } from '@orvane/domain';
import { classes, Table, Td } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { formatWhen, shortDate } from '../../words/time-text.ts';
import { nameIn } from '../work-item/test-steps.ts';
import { HOW } from './revision-changes.ts';

type VersionsProps = { view: LabTestView; timeZone: string };

/** Shows the versions of a test: the draft of the new version at the top, then the released ones. */
export function Versions({ view, timeZone }: VersionsProps) {
  // `version` is a number here, and the draft takes the next one: at 2, its card reads "Version 3
  // · draft". The list is reversed with `toReversed`, which copies it, so the array in the view's
  // state keeps its order.
  const { version, versions } = view.state;
  return (
    <section aria-label="Versions" className="grid content-start gap-2">
      <h3 className="font-title text-lead font-bold">Versions</h3>
      <Card label={`Version ${version + 1} · draft`} title={`Version ${version + 1} · draft`} when="now" isDraft>
        <p className="text-muted">Not yet released</p>
      </Card>
      {versions.toReversed().map(one => (
        <Released key={one.version} version={one} view={view} timeZone={timeZone} />
      ))}
    </section>
  );
}

/**
 * Here `version` is the whole released record, so its number is `version.version`.
 */
function Released({ version, view, timeZone }: VersionsProps & { version: ReleasedVersion }) {
  const { mode, releasedBy, releasedAt, reason, results, remark } = version;
  const name = nameIn(view, releasedBy);
  // Results are matched to parameters by code. A result whose code the test doesn't list still
  // gets a row, with the code as its name and an empty unit.
  const parameters = new Map(view.test.parameters.map(parameter => [parameter.code, parameter]));
  return (
    <Card
      label={`Version ${version.version}, ${HOW[mode].toLowerCase()} ${name}`}
      title={`Version ${version.version} · released`}
      when={<span title={formatWhen(releasedAt, timeZone)}>{shortDate(localParts(releasedAt, timeZone))}</span>}
    >
      <p>
        {HOW[mode]} {name}
      </p>
      {reason && <p className="text-muted">{reason}</p>}
      <details>
        <summary className="font-semibold text-accent">Values</summary>
        <Table className="mt-1 text-small">
          <tbody>
            {results.map(({ code, value }) => (
              <tr key={code}>
                <Td className="wrap-anywhere">{parameters.get(code)?.name ?? code}</Td>
                <Td strong className="wrap-anywhere whitespace-pre-wrap">
                  {value}
                </Td>
                <Td className="wrap-anywhere text-muted">{parameters.get(code)?.unit}</Td>
              </tr>
            ))}
          </tbody>
        </Table>
        {remark.trim() !== '' && <p className="mt-1 whitespace-pre-wrap">Remark: {remark}</p>}
      </details>
    </Card>
  );
}

/**
 * `label` is what a screen reader announces for the card, and for a released version it also says
 * who released it. `when` is a node because released cards pass a date with a tooltip.
 */
type CardProps = { label: string; title: string; when: ReactNode; isDraft?: boolean; children: ReactNode };

function Card({ label, title, when, isDraft = false, children }: CardProps) {
  return (
    <article
      aria-label={label}
      className={classes(
        'grid gap-1 rounded-field border bg-paper px-3 py-2 text-small wrap-anywhere',
        isDraft && 'border-accent bg-accent-tint',
      )}
    >
      <p className="flex flex-wrap justify-between gap-x-3">
        <b className={classes(isDraft && 'text-accent')}>{title}</b>
        <span className="text-muted">{when}</span>
      </p>
      {children}
    </article>
  );
}
