import type { ReactNode } from 'react';

/**
 * This text is shown below the answer buttons, at the bottom of a column. Its minimum height keeps the buttons away from the one
 * that was just clicked. Otherwise a double click could answer the question.
 */
export const QuestionText = ({ children }: { children: ReactNode }) => <p className="min-h-18 wrap-anywhere">{children}</p>;
