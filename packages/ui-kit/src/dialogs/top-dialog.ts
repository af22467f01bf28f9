/** The modal dialog opened last. Dialogs are appended to the page as they open, so the last in the document is on top. */
export const topDialog = (): Element | undefined => [...document.querySelectorAll('dialog:modal')].at(-1);
