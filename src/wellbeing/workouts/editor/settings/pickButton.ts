/** The style of an empty field that lets the user choose a file or an item. */
export const PICK_BUTTON =
  'ui-control flex min-h-touch w-full items-center justify-center gap-1.5 rounded-control border border-dashed border-input px-3 text-sm text-muted-foreground hover:bg-fill'
