/** The input grows with its text up to this height, then scrolls. */
export const COMPOSER_MAX_INPUT_HEIGHT = 150

const COMPOSER_LINE_HEIGHT = 22
/** Above and below the text together. */
const COMPOSER_VERTICAL_PADDING = 26
/** The input with one line. */
export const COMPOSER_MIN_HEIGHT = COMPOSER_LINE_HEIGHT + COMPOSER_VERTICAL_PADDING

/** On wide windows the composer's panel lines up with the page's content column. */
export const COMPOSER_DESKTOP_PANEL_WIDTH =
  'md:w-[calc(100%-3rem)] md:max-w-[calc(var(--content-max-w)-3rem)] lg:w-[calc(100%-4rem)] lg:max-w-[calc(var(--content-max-w)-4rem)]'
