/**
 * The modal dialog that was opened last. Dialogs are appended to the page as they open, so the last one in the document is on
 * top.
 */
export const topDialog = (): Element | undefined => [...document.querySelectorAll('dialog:modal')].at(-1);
