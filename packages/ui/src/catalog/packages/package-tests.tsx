import type { CatalogTest } from '@orvane/contracts';
import { isOneOfNames, itemNames } from '@orvane/domain';
import { classes, IconButton, Pill, Table, Td, Th } from '@orvane/ui-kit';
import type { RefObject } from 'react';
import { RemoveIcon } from '../../look/action-icons.tsx';
import type { CodeBox } from '../../reading/use-test-code-box.ts';
import { count } from '../../words/count.ts';
import { findMatchingActiveTests } from '../find-matching-active-tests.ts';
import { priceText } from '../price-text.ts';
import { TestBox } from '../test-box.tsx';
import { packagePriceSummary, wordsOf } from './package-texts.ts';
import { sumRecordedCosts, type TestCosts } from './use-test-costs.ts';

/** The maximum number of tests listed under the search box. */
const MATCHES = 8;

type PackageTestsProps = {
  /** All tests of the catalog. Only active ones can be added to the package. */
  tests: readonly CatalogTest[];
  testIds: readonly string[];
  onChange: (testIds: string[]) => void;
  /** The state of the box in which the user types the short codes of tests to add. */
  codes: CodeBox;
  boxRef: RefObject<HTMLInputElement | null>;
  costs: TestCosts;
  showsCosts: boolean;
  /** The typed price in paise, or null if it isn't a valid amount. */
  pricePaise: number | null;
};

/** The tests of a package. Users add them by code or name, or type several codes at once. */
export function PackageTests(props: PackageTestsProps) {
  const { tests, testIds, onChange, codes, boxRef, costs, showsCosts, pricePaise } = props;
  const typed = codes.text;
  const known = tests.map(({ id, active, pricePaise, content: { shortCode, name, aliases } }) => ({
    id,
    active,
    shortCode,
    name,
    aliases,
    pricePaise,
  }));
  const words = wordsOf(typed);
  const found = findMatchingActiveTests(known, typed, MATCHES);
  // Several words are usually the short codes of several tests, such as "CBC LFT". But if all the words together are the name of
  // one test, that test is meant.
  const isOneTest = words.length === 1 || (found[0] !== undefined && isOneOfNames(typed, itemNames(found[0])));
  const matches = isOneTest ? found : [];
  const isIn = ({ id }: { id: string }) => testIds.includes(id);

  /** Adds the tests after Enter was pressed, and empties the box. */
  function take(ids: readonly string[], note?: string) {
    codes.found(typed);
    codes.empty(note);
    if (ids.length > 0) onChange([...new Set([...testIds, ...ids])]);
  }
  function addCodes() {
    const found = words.map(word => known.find(({ active, shortCode }) => active && isOneOfNames(word, [shortCode])));
    const unknown = words.filter((_, index) => !found[index]);
    take(found.flatMap(test => test?.id ?? []));
    if (unknown.length > 0) codes.miss(unknown.join(' '), `No active test has the short code ${unknown.join(', ')}.`);
  }
  function addMatch(match: (typeof known)[number]) {
    if (isIn(match)) take([], `${match.shortCode} is in the package already.`);
    else take([match.id]);
  }
  function missWord() {
    take([]);
    codes.miss(typed, `No active test matches “${typed.trim()}”.`);
  }

  const drawn = testIds.flatMap(id => tests.find(test => test.id === id) ?? []);
  return (
    <div className="grid gap-3">
      <div>
        <TestBox
          ref={boxRef}
          label="Add a test"
          placeholder="Short code or name; several short codes at once, such as CBC LFT KFT"
          typed={typed}
          onType={codes.type}
          onCompose={codes.compose}
          matches={matches}
          onPick={match => !isIn(match) && addMatch(match)}
          onEnter={match => {
            if (match) addMatch(match);
            else if (isOneTest) missWord();
            else if (words.length > 1) addCodes();
          }}
          onBackspace={() => onChange(testIds.slice(0, -1))}
          isMuted={isIn}
          asideOf={match => (
            <>
              {isIn(match) && <span className="text-small">Added</span>}
              <span className="font-mono whitespace-nowrap tabular-nums">{priceText(match.pricePaise)}</span>
            </>
          )}
        />
        <p role="status" className="mt-1 text-small text-warn empty:absolute">
          {codes.problem}
        </p>
      </div>
      {drawn.length === 0 ? (
        <p className="text-muted">No tests yet. Add them with the box above.</p>
      ) : (
        <>
          <TestsTable
            tests={drawn}
            costs={showsCosts ? costs : null}
            onRemove={removed => {
              onChange(testIds.filter(id => id !== removed));
              // The pressed button disappears with its row, so the search box gets the focus.
              boxRef.current?.focus();
            }}
          />
          {pricePaise !== null && (
            <p role="status" className="text-small">
              {packagePriceSummary(pricePaise, drawn, showsCosts ? costs : null)}
            </p>
          )}
        </>
      )}
    </div>
  );
}

type TestsTableProps = {
  tests: readonly CatalogTest[];
  /** The costs of the tests, or null if the user may not see them. */
  costs: TestCosts | null;
  onRemove: (id: string) => void;
};

const MONEY = 'font-mono whitespace-nowrap tabular-nums';

function TestsTable({ tests, costs, onRemove }: TestsTableProps) {
  const price = tests.reduce((sum, { pricePaise }) => sum + pricePaise, 0);
  return (
    <Table aria-label="Tests in the package" className="table-fixed">
      <thead>
        <tr className="text-start">
          <Th className="w-17 text-start">Code</Th>
          <Th className="text-start">Test</Th>
          <Th className="w-25 text-end">Price</Th>
          {costs && <Th className="w-25 text-end">Cost</Th>}
          <Th className="w-11">
            <span className="sr-only">Remove</span>
          </Th>
        </tr>
      </thead>
      <tbody>
        {tests.map(({ id, active, pricePaise, content: { shortCode, name } }) => (
          <tr key={id} className="*:align-top!">
            <Td className="font-mono wrap-anywhere">{shortCode}</Td>
            <Td>
              <span className="flex flex-wrap items-baseline gap-x-2">
                <span title={name} className="max-w-full truncate">
                  {name}
                </span>
                {!active && <Pill>Deactivated</Pill>}
              </span>
            </Td>
            <Td end className={classes(MONEY, 'bg-money-in')}>
              {priceText(pricePaise)}
            </Td>
            {costs && (
              <Td end className={classes(MONEY, 'bg-money-out')}>
                {costText(costs.get(id))}
              </Td>
            )}
            <Td end className="py-0.5!">
              <IconButton
                icon={<RemoveIcon />}
                label="Remove"
                name={`Remove ${shortCode}`}
                variant="danger"
                collapse="always"
                onClick={() => onRemove(id)}
              />
            </Td>
          </tr>
        ))}
      </tbody>
      <tfoot>
        <tr className="font-semibold">
          <Td colSpan={2}>{count(tests.length, 'test', 'tests')}, bought one by one</Td>
          <Td end className={MONEY}>
            {priceText(price)}
          </Td>
          {costs && (
            <Td end className={MONEY}>
              {costText(sumRecordedCosts(tests, costs))}
            </Td>
          )}
          <Td />
        </tr>
      </tfoot>
    </Table>
  );
}

const costText = (cost: ReturnType<TestCosts['get']>) =>
  cost === undefined ? '…' : typeof cost === 'number' ? priceText(cost) : '—';
