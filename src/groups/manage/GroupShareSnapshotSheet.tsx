import { ChatMarkdown } from '@/chat/cards/ChatMarkdown'
import type { GroupShareSnapshot } from '@/services/GroupsApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'

interface GroupShareSnapshotSheetProps {
  share: GroupShareSnapshot
  onClose: () => void
}

/** A conversation with the assistant that a member has shared, as it was at that time. */
export const GroupShareSnapshotSheet = ({ share, onClose }: GroupShareSnapshotSheetProps) => (
  <BottomSheet
    open
    hasCloseButton={false}
    className="max-h-[90dvh]"
    contentClassName="flex flex-col gap-4"
    onClose={onClose}
    title={share.title || 'AI 对话分享'}
    subtitle={`${share.ownerName} 分享 · 共 ${share.messages.length} 条 · 只读快照`}
    footer={
      <Button variant="secondary" className="grow" onClick={onClose}>
        关闭
      </Button>
    }
  >
    {share.messages.map(({ role, content }, index) => (
      <section
        // A snapshot never changes, so the index is a safe key.
        key={index}
        className={cn(
          'rounded-card border p-card',
          role === 'user' ? 'border-transparent bg-fill' : 'border-primary-line bg-primary-soft',
        )}
      >
        <p className="pb-1 text-xs text-muted-foreground">{role === 'user' ? '我' : 'AI'}</p>
        <ChatMarkdown content={content} />
      </section>
    ))}
  </BottomSheet>
)
