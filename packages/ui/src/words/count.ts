/** Returns a number with its noun: "1 invoice" or "12 invoices". */
export const count = (number: number, one: string, many: string): string => `${number} ${number === 1 ? one : many}`;
