/** The style of the buttons for mood, time and place above the text. */
export const FACT_CHIP_CLASS =
  'ui-control inline-flex h-control-sm max-w-full items-center gap-1.5 rounded-full bg-fill px-3 text-sm hover:bg-fill-hover'
