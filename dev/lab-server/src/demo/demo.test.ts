import { catalogSnapshotSchema, invoicingSetupSchema, reportSetupSchema } from '@orvane/contracts';
import { findOverlap, formulaRefs, parseFormula, ruleCoverage } from '@orvane/domain';
import { describe, expect, test } from 'vitest';
import { demoSnapshots } from './index.ts';

const { catalog, invoicing, reportSetup } = demoSnapshots();
const parameters = catalog.tests.flatMap(({ content }) => content.parameters.map(parameter => ({ test: content, parameter })));

describe('the demo lab', () => {
  test('has snapshots that a computer can read', () => {
    expect(catalogSnapshotSchema.safeParse({ revision: '1', ...catalog }).error).toBeUndefined();
    expect(invoicingSetupSchema.safeParse({ revision: 1, invoiceCode: 'A', ...invoicing }).error).toBeUndefined();
    expect(reportSetupSchema.safeParse({ revision: '1', ...reportSetup }).error).toBeUndefined();
  });

  test('has no test name or short code twice', () => {
    const codes = catalog.tests.map(({ content }) => content.shortCode);
    expect(new Set(codes).size).toBe(codes.length);
    expect(codes.length).toBeGreaterThanOrEqual(60);
    const known = new Set(catalog.tests.map(({ id }) => id));
    expect(catalog.packages.flatMap(({ testIds }) => testIds).filter(id => !known.has(id))).toEqual([]);
  });

  test('sells each package for less than its tests', () => {
    const priceOf = new Map(catalog.tests.map(({ id, pricePaise }) => [id, pricePaise ?? 0]));
    const dear = catalog.packages.filter(
      ({ pricePaise, testIds }) => pricePaise >= testIds.reduce((sum, id) => sum + (priceOf.get(id) ?? 0), 0),
    );
    expect(dear.map(({ shortCode }) => shortCode)).toEqual([]);
  });

  test('prints every range by which it marks results', () => {
    const printed = (testCode: string, code: string) => {
      const found = parameters.find(({ test, parameter }) => test.shortCode === testCode && parameter.code === code);
      return [found?.parameter.referenceText, found?.parameter.fixedNote];
    };
    expect(printed('CREAT', 'CREAT')).toEqual([
      'Men: 0.7 - 1.3\nWomen: 0.6 - 1.1',
      'Children up to 1 month: 0.3 - 1.0; 1 year: 0.2 - 0.4; 12 years: 0.3 - 0.7; 18 years: 0.5 - 1.0',
    ]);
    expect(printed('PSA', 'PSA')[0]).toMatch(/^Men 18 - 50 years: ≤ 2.5\n.*\n.*\nMen from 70 years: ≤ 6.5$/);
    expect(printed('ALP', 'ALP')[1]).toContain('16 years (boys): 130 - 530; 16 years (girls): 70 - 410');
  });

  test('has no two rules for the same patient', () => {
    const doubled = parameters.filter(({ parameter }) => findOverlap(parameter.rules));
    expect(doubled.map(({ test, parameter }) => `${test.shortCode} ${parameter.code}`)).toEqual([]);
  });

  test('has a rule for every age, except for tests that are only for one sex or for adults', () => {
    const measured = parameters.filter(({ parameter }) => parameter.resultType === 'number');
    const gaps = measured.filter(({ parameter }) => ruleCoverage(parameter.rules).gaps.length > 0);
    expect([...new Set(gaps.map(({ test }) => test.shortCode))].sort()).toEqual(['BHCG', 'FSHLH', 'PSA', 'SEMEN']);
  });

  test('calculates values only from values of the same test', () => {
    for (const { test: content, parameter } of parameters) {
      if (parameter.formula === null) continue;
      const codes = content.parameters.map(({ code }) => code);
      for (const code of formulaRefs(parseFormula(parameter.formula))) expect(codes).toContain(code);
    }
  });
});
