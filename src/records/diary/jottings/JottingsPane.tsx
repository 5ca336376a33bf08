import { useMessageSelection } from '@/chat/screen/messages/selection/useMessageSelection'
import { JottingStream } from './JottingStream'

/** The jottings within the memory page. */
export const JottingsPane = () => <JottingStream hasGuide selection={useMessageSelection()} />
