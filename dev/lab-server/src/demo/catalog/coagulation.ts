/*
 * Describes the clotting tests, which share one kind of citrate tube. Most values are entered as
 * measured; the prothrombin ratio is the one value calculated here, from the patient's time and
 * the control's.
 */
import { any, calculated, type DemoTest, number } from './writing.ts';

/**
 * The filling mark is part of the container's text, as the citrate is measured for a full tube and
 * too little blood would lengthen the clotting times.
 */
const CITRATE = { sampleType: 'Citrated plasma', container: 'Light blue top, 2.7 mL, filled to the mark' };

/**
 * A time of 18 s with a control of 12 s gives a ratio of 1.5, above the limit of 1.15. The INR is
 * entered, not derived from that ratio, though their ranges are equal. Controls have no range, as
 * they don't describe the patient.
 */
export const coagulation: DemoTest[] = [
  {
    shortCode: 'PT',
    name: 'Prothrombin time with INR',
    ...CITRATE,
    rupees: 280,
    hours: 4,
    aliases: ['PT INR', 'INR'],
    preparation: 'Tell us of any blood thinner and when it was last taken.',
    parameters: [
      number('PT', 'Prothrombin time', 's', 1, [any(11, 16.4, '-1m'), any(11, 13.5, '1m-')], { method: 'Clotting, optical' }),
      number('PTCONTROL', 'Control', 's', 1, [], { referenceText: '' }),
      calculated('PTRATIO', 'Ratio', '', 2, 'PT / PTCONTROL', [any(0.85, 1.35, '-1m'), any(0.85, 1.15, '1m-')]),
      number('INR', 'INR', '', 2, [any(0.85, 1.35, '-1m'), any(0.85, 1.15, '1m-')], {
        fixedNote: 'The usual target of treatment with a vitamin K antagonist is 2.0 to 3.0.',
        notes: [
          { condition: { op: '>=', value: 5 }, text: 'High risk of bleeding: the treating doctor should be told at once.' },
        ],
      }),
    ],
  },
  {
    shortCode: 'APTT',
    name: 'Activated partial thromboplastin time',
    ...CITRATE,
    rupees: 320,
    hours: 4,
    aliases: ['PTTK'],
    parameters: [
      number('APTT', 'aPTT', 's', 1, [any(29, 46, '-1y'), any(26, 38, '1y-')]),
      number('APTTCONTROL', 'Control', 's', 1, [], { referenceText: '' }),
    ],
  },
  {
    shortCode: 'FIB',
    name: 'Fibrinogen',
    ...CITRATE,
    rupees: 550,
    hours: 6,
    parameters: [number('FIB', 'Fibrinogen', 'mg/dL', 0, [any(200, 400)], { method: 'Clauss' })],
  },
  {
    shortCode: 'DDIMER',
    name: 'D-dimer',
    ...CITRATE,
    rupees: 950,
    hours: 4,
    parameters: [
      number('DDIMER', 'D-dimer', 'µg/mL FEU', 2, [any(null, 0.5)], {
        method: 'Immunoturbidimetry',
        fixedNote: 'Above 50 years many clinicians use the age divided by 100 as the upper limit.',
      }),
    ],
  },
];
