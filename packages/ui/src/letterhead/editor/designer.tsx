import type { LetterheadDetail } from '@orvane/contracts';
import { Loading, Page } from '@orvane/ui-kit';
import { useCallback, useEffect, useState } from 'react';
import { useNewest } from '../../reading/use-newest.ts';
import { LoadProblem } from '../../records/load-problem.tsx';
import { problemText } from '../../records/problems.ts';
import { LETTERHEAD_PROBLEMS } from '../letterhead-problems.ts';
import { BACK, Editor, type EditorProps } from './editor.tsx';

type DesignerProps = Omit<EditorProps, 'opened'> & { letterheadId: string };

/** Reads a letterhead and opens it in the designer. */
export function Designer({ letterheadId, ...rest }: DesignerProps) {
  const { api, onBack } = rest;
  const [opened, setOpened] = useState<LetterheadDetail | null>(null);
  const [problem, setProblem] = useState<string | null>(null);
  const begin = useNewest();

  const read = useCallback(async () => {
    const isNewest = begin();
    setProblem(null);
    try {
      const letterhead = await api.getLetterhead(letterheadId);
      if (isNewest()) setOpened(letterhead);
    } catch (error) {
      if (isNewest()) setProblem(problemText(error, LETTERHEAD_PROBLEMS));
    }
  }, [api, letterheadId, begin]);
  useEffect(() => {
    read();
  }, [read]);

  if (opened) return <Editor {...rest} opened={opened} />;
  return (
    <Page title="Letterhead" back={{ label: BACK, onBack }}>
      {problem === null ? <Loading from="server" onRetry={read} /> : <LoadProblem problem={problem} onRetry={read} />}
    </Page>
  );
}
