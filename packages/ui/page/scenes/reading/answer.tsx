/*
 * Lets a person settle the reads of `useAnswer` by hand. Each read adds an unsettled promise to a
 * list, and each gets an Answer and a Refuse button, so responses can arrive in any order, even
 * after the day or round has changed. The output line shows what the hook makes of them.
 */
import { Button } from '@orvane/ui-kit';
import { useState } from 'react';
import { useAnswer } from '../../../src/reading/use-answer.ts';
import { useReportReadProblem } from '../../../src/reading/use-report-read-problem.ts';
import type { Scene } from '../../scene.ts';

type Asked = { name: string; settle: PromiseWithResolvers<string> };

/** Each read waits until the button for its response is clicked. */
export const TwoDays: Scene = {
  shows({ shell }) {
    const [day, setDay] = useState('Monday');
    const [round, setRound] = useState(1);
    const [asked, setAsked] = useState<readonly Asked[]>([]);
    // The name is fixed when the read starts, so a late answer still says `Monday 1` after the
    // move to Tuesday. Settled reads keep their buttons, but a promise settles only once, so
    // further clicks do nothing.
    function read() {
      const settle = Promise.withResolvers<string>();
      // Builds on the previous list, so two reads started before the next render are both kept.
      setAsked(before => [...before, { name: `${day} ${round}`, settle }]);
      return settle.promise;
    }
    const reading = useAnswer(day, read, round);
    const { answer, refusal, last, amend } = reading;
    useReportReadProblem(shell, reading);
    return (
      <>
        <output>{[`answer ${answer}`, `refusal ${refusal}`, `last ${last}`].join(', ')}</output>
        <Button onClick={() => setDay('Tuesday')}>Go to Tuesday</Button>
        <Button onClick={() => setRound(now => now + 1)}>Next round</Button>
        <Button onClick={() => amend(before => `${before} changed`)}>Change</Button>
        {asked.map(({ name, settle }, index) => (
          <div key={index}>
            <Button onClick={() => settle.resolve(name)}>Answer {index + 1}</Button>
            <Button onClick={() => settle.reject('OFFLINE')}>Refuse {index + 1}</Button>
          </div>
        ))}
      </>
    );
  },
};
