import type { ReactNode } from 'react';

/**
 * The text of a question at the bottom of a column. Its minimum height keeps the answer buttons away from the spot that the user
 * has just clicked. An accidental second click there would otherwise answer the question.
 */
export const QuestionText = ({ children }: { children: ReactNode }) => <p className="min-h-18 wrap-anywhere">{children}</p>;
