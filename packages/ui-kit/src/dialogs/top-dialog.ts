/** Dialogs stand in the page in the order in which they opened. */
export const topDialog = (): Element | undefined => [...document.querySelectorAll('dialog:modal')].at(-1);
