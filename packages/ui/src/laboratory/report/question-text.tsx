import type { ReactNode } from 'react';

/**
 * The minimum height keeps the answer buttons away from the button that was just clicked. Otherwise a double click could answer
 * the question.
 */
export const QuestionText = ({ children }: { children: ReactNode }) => <p className="min-h-18 wrap-anywhere">{children}</p>;
