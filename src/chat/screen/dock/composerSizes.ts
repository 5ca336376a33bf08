/** The heights of the text field. They are in rem, so that they grow with the font size that the user has set. */
export const COMPOSER_LINE_REM = 3
/** Longer texts scroll inside the field. */
export const COMPOSER_MAX_REM = 9.375

/** On wide windows the composer's panel lines up with the page's content column. */
export const COMPOSER_DESKTOP_PANEL_WIDTH =
  'md:w-[calc(100%-3rem)] md:max-w-[calc(var(--content-max-w)-3rem)] lg:w-[calc(100%-4rem)] lg:max-w-[calc(var(--content-max-w)-4rem)]'
