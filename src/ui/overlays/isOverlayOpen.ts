/**
 * Whether a sheet, dialog or player is open above the page. On phones the sidebar is always in the document, also
 * closed.
 */
export const isOverlayOpen = (): boolean =>
  document.querySelector(':is([role=dialog], [role=alertdialog]):not([data-state=closed])') !== null
