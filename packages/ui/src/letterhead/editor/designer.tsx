/*
 * Loads one letterhead and hands it to the editor, showing a loading page or the reason for a
 * refusal until then.
 */
import { Loading, Page } from '@orvane/ui-kit';
import { useState } from 'react';
import { useAnswer } from '../../reading/use-answer.ts';
import { LoadProblem } from '../../records/load-problem.tsx';
import { problemText } from '../../records/office-problems.ts';
import { LETTERHEAD_PROBLEMS } from '../letterhead-problems.ts';
import { BACK, Editor, type EditorProps } from './editor.tsx';

type DesignerProps = Omit<EditorProps, 'opened'> & { letterheadId: string };

export function Designer({ letterheadId, ...rest }: DesignerProps) {
  const { api, onBack } = rest;
  const [attempt, setAttempt] = useState(1);
  // The attempt number is part of the key, so a retry changes the key although the letterhead
  // stays the same.
  const { answer: opened, refusal } = useAnswer(`${letterheadId} ${attempt}`, () => api.getLetterhead(letterheadId));
  const retry = () => setAttempt(attempt + 1);

  // `opened` only starts the editor, which keeps its own state from then on.
  if (opened) return <Editor {...rest} opened={opened} />;
  return (
    <Page title="Letterhead" back={{ label: BACK, onBack }}>
      {refusal === null ? (
        <Loading from="server" onRetry={retry} />
      ) : (
        <LoadProblem problem={problemText(refusal, LETTERHEAD_PROBLEMS)} onRetry={retry} />
      )}
    </Page>
  );
}
