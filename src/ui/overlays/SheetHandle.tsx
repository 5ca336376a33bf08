/** The handle that shows that a sheet can be dragged down. Sheets at the side have none. */
export const SheetHandle = () => (
  <span
    aria-hidden
    data-sheet-grip
    className="mx-auto mt-2 mb-1 h-1 w-8 shrink-0 rounded-full bg-input in-data-[sheet-presentation=drawer]:hidden"
  />
)
