import { ScrollJumpButtons } from '@/ui/page/ScrollJumpButtons'
import type { ConversationScroll } from '../messages/useConversationScroll'
import { useComposerDock } from './ComposerDockContext'

/** The button that scrolls to the newest message. It floats above the composer. */
export const JumpToLastMessage = ({ scroll }: { scroll: ConversationScroll }) => (
  <div className="contents" onClick={scroll.followEnd}>
    <ScrollJumpButtons
      containerRef={scroll.container}
      mode="bottom"
      isEndAway={scroll.isEndAway}
      cover={useComposerDock()?.cover}
    />
  </div>
)
