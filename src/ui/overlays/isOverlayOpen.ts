/**
 * Whether a sheet, dialog or player is open above the page. On phones the closed sidebar stays in the document, and
 * doesn't count.
 */
export const isOverlayOpen = (): boolean =>
  document.querySelector(':is([role=dialog], [role=alertdialog]):not([data-state=closed])') !== null
