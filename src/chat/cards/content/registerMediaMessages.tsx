import { lazy } from 'react'
import { registerMessageContent } from './MessageContent'

const VideoMessage = lazy(async () => ({ default: (await import('./VideoMessageContent')).VideoMessageContent }))
const FileMessage = lazy(async () => ({ default: (await import('./FileMessageContent')).FileMessageContent }))
const VoiceMessage = lazy(async () => ({ default: (await import('./VoiceMessageContent')).VoiceMessageContent }))

/** Films, voices and files are drawn by code that comes with the first of them. */
export function registerMediaMessages(): void {
  registerMessageContent('video', (props) => <VideoMessage {...props} />)
  registerMessageContent('voice', (props) => <VoiceMessage {...props} />)
  registerMessageContent('file', (props) => <FileMessage {...props} />)
}
