import type { CatalogParameter, CatalogTest } from '@orvane/contracts';
import { afterEach, expect, test } from 'vitest';
import { draftOf, openTestLab, type TestLab } from '../../test/lab.ts';
import { CHECKUP, catalog, id, SOURCES, TESTS } from '../../test/small-lab.ts';
import { copyTest } from './copied-test.ts';
import { orderPayload } from './lab-order.ts';

let lab: TestLab;
afterEach(() => lab.close());

const placedOrders = async (items: string[]) => {
  const { patientInvoiceId } = await lab.place(draftOf(await lab.register({ sex: 'female' }), items));
  return lab.store.tx.lab.ordersOfPatientInvoice(patientInvoiceId);
};

test('an invoice orders each of its tests once, with the patient’s sex and age on that day', async () => {
  lab = openTestLab();
  const [order, ...others] = await placedOrders([CHECKUP, TESTS.glucose]);
  if (!order) throw new Error('No order was opened');
  expect(others).toEqual([]);
  const payload = orderPayload(order);
  expect(payload.patient).toEqual({ sex: 'female', age: { value: 35, unit: 'years' } });
  expect(lab.store.outbox.pending().find(({ type }) => type === 'PatientOrderOpened')).toMatchObject({
    aggregateType: 'patient-order',
    aggregateId: order.id,
    baseVersion: 0,
    payload,
    occurredAt: order.openedAt,
  });

  const invoice = lab.store.tx.patientInvoices.findPatientInvoice(order.patientInvoiceId);
  const [checkup, glucose] = invoice?.items ?? [];
  expect(order.tests).toMatchObject([
    {
      patientInvoiceItemId: checkup?.id,
      sourceId: SOURCES.analyser,
      listPricePaise: 15_000,
      content: { testId: TESTS.haemoglobin },
    },
    { patientInvoiceItemId: glucose?.id, sourceId: SOURCES.bench, listPricePaise: 8000, content: { testId: TESTS.glucose } },
  ]);
});

test('tests missing from the catalog are not ordered, and an invoice without any other test gets no order', async () => {
  const checkup = { id: CHECKUP, shortCode: 'CHK', name: 'Check-up', pricePaise: 20_000, testIds: [id(199)], active: true };
  lab = openTestLab({ catalog: { ...catalog, packages: [checkup] }, report: null });
  expect(await placedOrders([CHECKUP])).toEqual([]);
  expect(lab.store.outbox.pending().map(({ type }) => type)).toEqual(['PatientRegistered', 'PatientInvoiceIssued']);
  expect(await placedOrders([CHECKUP, TESTS.glucose])).toMatchObject([{ tests: [{ sourceId: SOURCES.analyser }] }]);
});

test('the copy of a test keeps what is needed to judge its results, and drops the catalog’s own notes', () => {
  lab = openTestLab();
  const [haemoglobin] = catalog.tests;
  const [parameter] = haemoglobin?.content.parameters ?? [];
  const [rule] = parameter?.rules ?? [];
  if (!haemoglobin || !parameter || !rule) throw new Error('The small lab has lost its haemoglobin');
  const conditionalNotes: CatalogParameter['conditionalNotes'] = [
    { condition: { op: 'between', low: 7, high: 9 }, text: 'Repeat' },
    { condition: { op: '<', value: 7 }, text: 'Call the doctor' },
  ];
  const edited: CatalogTest = {
    ...haemoglobin,
    content: {
      ...haemoglobin.content,
      entryOrder: ['HB'],
      departmentCode: 'GONE',
      preparation: '',
      fasting: null,
      parameters: [
        {
          ...parameter,
          analyteCode: null,
          conditionalNotes,
          rules: [
            { ...rule, condition: '' },
            { ...rule, id: id(5), verified: false },
            { ...rule, id: id(6), condition: 'Pregnant' },
          ],
        },
        { ...parameter, code: 'HCT', hidden: true },
      ],
    },
  };
  const { id: ruleId, sex, ageFrom, ageTo, low, high } = rule;
  const kept = { id: ruleId, sex, ageFrom, ageTo, low, high, verified: true };
  const { unitAssumed: _u, methodAssumed: _m, referenceTextAssumed: _r, hidden: _h, ...copied } = parameter;
  expect(copyTest(edited, catalog.departments)).toStrictEqual({
    testId: TESTS.haemoglobin,
    shortCode: 'HB',
    name: 'Haemoglobin',
    departmentCode: 'GONE',
    departmentName: 'GONE',
    departmentOrder: 0,
    sampleType: 'EDTA blood',
    sloMinutes: 60,
    entryOrder: ['HB'],
    parameters: [
      { ...copied, conditionalNotes, normalOptions: [], rules: [kept, { ...kept, id: id(6), condition: 'Pregnant' }] },
    ],
  });
});
