import { describe, expect, test } from 'vitest';
import { packageChecks } from './package-checks.ts';
import { planRuleCopy } from './rule-copy.ts';

describe('copying rules', () => {
  const rules = (count: number, verified = true, assumed = false) => Array.from({ length: count }, () => ({ verified, assumed }));
  const hb = { code: 'HB', unit: 'g/dL', rules: rules(2) };

  test.each([
    ['into a parameter without rules', hb, { ...hb, unit: ' GM%', rules: [] }, false, { outcome: 'copy', replaces: 0 }],
    ['over an unverified rule', hb, { ...hb, rules: rules(1, false) }, false, { outcome: 'keep', reason: 'has-own-rules' }],
    ['over existing rules, when asked to replace them', hb, { ...hb, rules: rules(3) }, true, { outcome: 'copy', replaces: 3 }],
    [
      'of verified rules among unverified ones',
      { ...hb, rules: [...rules(1, false), ...rules(1)] },
      { ...hb, rules: [] },
      false,
      { outcome: 'copy', replaces: 0 },
    ],
    ['into another unit', hb, { ...hb, unit: 'g/L' }, true, { outcome: 'skip', reason: 'unit-differs' }],
    [
      'of rules that were not checked since the unit changed',
      { ...hb, rules: [...rules(1), ...rules(1, true, true)] },
      { ...hb, rules: [] },
      false,
      { outcome: 'skip', reason: 'not-checked' },
    ],
    [
      'of unverified rules only',
      { ...hb, rules: rules(2, false) },
      { ...hb, unit: 'g/L' },
      true,
      { outcome: 'skip', reason: 'no-rules-to-copy' },
    ],
    ['of a parameter that the target lacks', hb, { ...hb, code: 'HB2' }, true, { outcome: 'skip', reason: 'not-in-target' }],
  ])('%s', (_, source, target, replace, step) => {
    expect(planRuleCopy([source], [target], { replace })).toEqual([{ code: 'HB', ...step }]);
  });
});

describe('a package', () => {
  const tests = [
    { id: 't1', active: true, pricePaise: 200 },
    { id: 't2', active: true, pricePaise: 300 },
    { id: 'old', active: false, pricePaise: 900 },
  ];
  const pkg = { id: 'p', active: true, pricePaise: 600, testIds: ['t2', 'old', 't1', 't2', 'gone'] };

  test('costs more than its active tests do separately, each counted once', () => {
    expect(packageChecks(pkg, tests, [])).toEqual({
      alonePaise: 500,
      aboveAlonePaise: 100,
      inactiveTestIds: ['old', 'gone'],
      overlaps: [],
    });
    expect(packageChecks({ ...pkg, pricePaise: 500 }, tests, []).aboveAlonePaise).toBeNull();
  });

  test('is compared only with other active packages for shared tests', () => {
    const packages = [
      pkg,
      { id: 'off', active: false, testIds: ['t1'] },
      { id: 'apart', active: true, testIds: ['t9'] },
      { id: 'q', active: true, testIds: ['t1', 't9', 't2'] },
      { id: 'r', active: true, testIds: ['t2'] },
    ];
    expect(packageChecks(pkg, tests, packages).overlaps).toEqual([
      { packageId: 'q', testIds: ['t2', 't1'] },
      { packageId: 'r', testIds: ['t2'] },
    ]);
  });
});
