import { ScrollJumpButtons } from '@/ui/page/ScrollJumpButtons'
import type { ConversationPlaces } from '../messages/useConversationPlaces'
import { useComposerDock } from './ComposerDockContext'

/** The way to the newest message, above the composer and whatever stands on it. */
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
