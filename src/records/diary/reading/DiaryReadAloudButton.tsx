import { hasSpeakableText } from '@/chat/readAloud/speechText'
import { ReadAloudButton } from '@/chat/screen/actions/ReadAloudButton'
import type { DiaryDetail } from './useDiaryDetail'

/** Reads a diary aloud with the player of the chat's messages. */
export const DiaryReadAloudButton = ({ diary: { id, content } }: { diary: DiaryDetail }) =>
  hasSpeakableText(content) && <ReadAloudButton messageId={`diary:${id}`} content={content} />
