/** A number with its noun: "1 invoice", "12 invoices". */
export const count = (number: number, one: string, many: string): string => `${number} ${number === 1 ? one : many}`;
