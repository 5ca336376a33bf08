import type { AttachMenuItem } from './attachMenuItems'
import './attachMenu.css'

interface AttachMenuGridProps {
  items: readonly AttachMenuItem[]
  onClose: () => void
}

/** The "+" menu on phones, below the text field. */
export const AttachMenuGrid = ({ items, onClose }: AttachMenuGridProps) => (
  <div
    data-chat-attach-menu
    data-in-place
    role="group"
    aria-label="添加附件"
    className="grid grid-cols-4 gap-3 pt-4 pb-[max(var(--safe-area-bottom),0.5rem)]"
  >
    {items.map(({ id, label, icon: Icon, run }, place) => (
      <button
        key={id}
        type="button"
        style={{ animationDelay: `${place * 30}ms` }}
        onClick={() => {
          // Close the menu first, so that the system's dialog opens over the normal page.
          onClose()
          run()
        }}
        className="attach-cell ui-pressable flex flex-col items-center gap-1.5 text-xs text-muted-foreground"
      >
        <span data-surface="raised" className="grid size-16 place-items-center rounded-card text-foreground">
          <Icon size={26} strokeWidth={1.5} aria-hidden />
        </span>
        {label}
      </button>
    ))}
  </div>
)
