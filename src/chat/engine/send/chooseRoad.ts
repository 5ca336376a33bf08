import { isVideoFile } from '@/media/files/isVideoFile'
import type { ComposedMessage } from '../Conversation'

/**
 * - `resend`: the words replace those of an earlier message.
 * - `question`: words, and pictures that go up before them.
 * - `video`: a single video with its caption.
 * - `bundle`: files and folders with all that lies beside them; everything stands in the list at once.
 */
type Road = 'nothing' | 'resend' | 'question' | 'video' | 'bundle'

type Composed = Pick<ComposedMessage, 'text' | 'images' | 'files' | 'directories' | 'references' | 'quoted'>

/** The way on which a message leaves the composer. */
export function chooseRoad(message: Composed, { isEditing = false } = {}): Road {
  const { images = [], files = [], directories = [], references = [] } = message
  const hasText = Boolean(message.text.trim())
  const count = images.length + files.length + directories.length + references.length
  if (!count) return !hasText ? 'nothing' : isEditing ? 'resend' : 'question'
  if (!files.length && !directories.length) return 'question'
  // A caption can't quote; in a bundle the words are a message of their own.
  return count === 1 && files[0] && isVideoFile(files[0].file) && !message.quoted ? 'video' : 'bundle'
}
