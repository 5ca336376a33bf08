import { MessagesSquare } from 'lucide-react'

/** The icon of forwarded conversations. */
export const ChatRecordMark = () => (
  <span className="grid size-8.5 shrink-0 place-items-center rounded-inner bg-(--theme-icon-tile)">
    <MessagesSquare size={20} aria-hidden />
  </span>
)
