/**
 * The panel of every menu. Its layer is above everything from which a menu can open: a page, a sheet, a full-screen
 * player.
 */
export const MENU_CLASS = 'pop z-command max-w-80 min-w-44 overflow-y-auto rounded-card p-1 text-sm outline-none'

export const MENU_ITEM_CLASS =
  'flex min-h-9 cursor-default items-center gap-2.5 rounded-inner px-2.5 outline-none select-none data-disabled:text-muted-foreground data-highlighted:bg-fill-hover pointer-coarse:min-h-touch [&_svg]:size-4 [&_svg]:shrink-0'

export const MENU_DANGER_CLASS = 'text-destructive data-highlighted:bg-destructive-soft'
