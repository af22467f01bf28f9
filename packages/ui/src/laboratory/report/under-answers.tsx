import type { ReactNode } from 'react';

/**
 * What a question speaks of. It keeps the answers clear of the place, at the foot of a column, where the button stood that led to
 * them: a click there is meant for the next patient's report.
 */
export const UnderAnswers = ({ children }: { children: ReactNode }) => <p className="min-h-18 wrap-anywhere">{children}</p>;
