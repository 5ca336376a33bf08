/** Classes for all rows of the sidebar, and additional ones for the current row. */
export const SIDEBAR_ROW = 'flex h-9 items-center gap-2.5 rounded-inner px-2.5 transition-colors hover:bg-fill'
export const CURRENT_SIDEBAR_ROW = 'bg-primary-soft font-semibold text-primary hover:bg-primary-soft'
