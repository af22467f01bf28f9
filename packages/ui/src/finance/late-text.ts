import { shortDay } from '@orvane/templates/table';

/** Marks a line that arrived after its month was closed: "Late · for 20 Oct". */
export const lateText = (belongsDay: string): string => `Late · for ${shortDay(belongsDay)}`;
