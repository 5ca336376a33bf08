import { routeScopeKey } from '@/chat/engine/scopeKeys'
import { ChatView } from '@/chat/screen/ChatView'
import { useJottings } from './useJottings'
import './jottings.css'

/** All jottings of the user, the newest at the end, over the place to write the next one. */
export function JottingStream({ path }: { path: string }) {
  const draftKey = routeScopeKey(path)
  const { conversation } = useJottings({ draftKey, syncs: true })
  return (
    <ChatView
      conversation={conversation}
      draftKey={draftKey}
      className="jottings h-full"
      messageAreaClassName="pt-3"
      placeholder="在这里记一句…"
      showHeader={false}
    />
  )
}
