/** A sheet, a question or a player lies over the page. On phones the menu is always there, closed. */
export const isSomethingOpen = (): boolean =>
  document.querySelector(':is([role=dialog], [role=alertdialog]):not([data-state=closed])') !== null
