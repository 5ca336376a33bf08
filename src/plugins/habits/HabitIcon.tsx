export const HabitIcon = ({ icon }: { icon?: string }) => (
  <span
    aria-hidden
    className="grid size-8.5 shrink-0 place-items-center rounded-inner bg-(--theme-icon-tile) text-lg leading-none"
  >
    {icon || '⭐'}
  </span>
)
