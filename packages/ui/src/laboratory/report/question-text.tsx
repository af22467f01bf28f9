import type { ReactNode } from 'react';

/**
 * The text above the answers of a question at the foot of a column. Its height keeps the answers away from where the pressed
 * button was. A second click there is meant for the next patient's report.
 */
export const QuestionText = ({ children }: { children: ReactNode }) => <p className="min-h-18 wrap-anywhere">{children}</p>;
