import { ScrollJumpButtons } from '@/ui/page/ScrollJumpButtons'
import type { ConversationPlaces } from '../messages/useConversationPlaces'
import { useComposerDock } from './ComposerDockContext'

/** The button that scrolls to the newest message. It floats above the composer. */
export const JumpToLastMessage = ({ places }: { places: ConversationPlaces }) => (
  <div className="contents" onClick={places.followEnd}>
    <ScrollJumpButtons
      containerRef={places.container}
      mode="bottom"
      isEndAway={places.isEndAway}
      cover={useComposerDock()?.cover}
    />
  </div>
)
