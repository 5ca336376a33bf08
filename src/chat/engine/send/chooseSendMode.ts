import { isVideoFile } from '@/media/files/isVideoFile'
import type { ComposedMessage } from '../Conversation'

/**
 * How a message is sent:
 * - `resend`: the text replaces the text of an earlier message.
 * - `question`: a text. Its images are uploaded first.
 * - `video`: a single video with a caption.
 * - `bundle`: files and folders, together with all other attachments. Everything is shown in the list at once.
 */
type SendMode = 'nothing' | 'resend' | 'question' | 'video' | 'bundle'

type Composed = Pick<ComposedMessage, 'text' | 'images' | 'files' | 'directories' | 'references' | 'quoted'>

/** Chooses how a message is sent. */
export function chooseSendMode(message: Composed, { isEditing = false } = {}): SendMode {
  const { images = [], files = [], directories = [], references = [] } = message
  const hasText = Boolean(message.text.trim())
  const count = images.length + files.length + directories.length + references.length
  if (!count) return !hasText ? 'nothing' : isEditing ? 'resend' : 'question'
  if (!files.length && !directories.length) return 'question'
  // The caption of a video can't have a quote. The text of a bundle can, because it is a separate message.
  return count === 1 && files[0] && isVideoFile(files[0].file) && !message.quoted ? 'video' : 'bundle'
}
