import { FileText, Image, Phone, type LucideIcon } from 'lucide-react'
import './attachMenu.css'

export interface AttachMenuActions {
  onImageUpload?: () => void
  onFileUpload?: () => void
  onStartCall?: () => void
  onClose: () => void
}

interface AttachMenuItem {
  id: string
  label: string
  icon: LucideIcon
  run?: () => void
}

/** Only what this composer's host can do. */
const attachMenuItems = ({ onImageUpload, onFileUpload, onStartCall }: AttachMenuActions): AttachMenuItem[] =>
  [
    { id: 'image', label: '相册', icon: Image, run: onImageUpload },
    { id: 'document', label: '文件', icon: FileText, run: onFileUpload },
    { id: 'call', label: '打电话', icon: Phone, run: onStartCall },
  ].filter(({ run }) => run)

/** Ways to add something to the next message, under the field of a phone. */
export const AttachMenuGrid = (actions: AttachMenuActions) => (
  <div
    data-chat-attach-menu
    role="group"
    aria-label="添加附件"
    className="grid grid-cols-4 gap-3 pt-4 pb-[max(var(--safe-area-bottom),0.5rem)]"
  >
    {attachMenuItems(actions).map(({ id, label, icon: Icon, run }, place) => (
      <button
        key={id}
        type="button"
        style={{ animationDelay: `${place * 30}ms` }}
        onClick={() => {
          // First, so that the system's dialog opens over the page as it was.
          actions.onClose()
          run?.()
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
