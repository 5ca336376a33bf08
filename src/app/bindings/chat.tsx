import { Suspense } from 'react'
import { registerUiBlock } from '@/chat/cards/content/uiBlockSlot'
import { registerTodoDraftSheet } from '@/chat/cards/genui/answers/todoDraftSheetSlot'
import { richText } from '@/chat/screen/composer/editor/richTextArea'
import type { FeatureBindings } from './FeatureBindings'
import { PAGE_PRELOADS, part } from './lazyParts'

const messageTextArea = () => import('./MessageTextArea')
const UiBlockPlace = part(() => import('@/chat/cards/genui/block/UiBlockPlace'), 'UiBlockPlace')
const TodoDraftSheet = part(
  () => import('@/records/planning/todos/sheets/CreateTodoBottomSheet'),
  'CreateTodoBottomSheet',
)
const voice = () => import('@/chat/readAloud/voicePreferenceTools')

export const chat: FeatureBindings = {
  deviceTools: {
    set_app_voice_preferences: async () => (await voice()).setVoicePreferences,
    show_app_voice_preferences: async () => (await voice()).describeVoicePreferences,
  },
  hosts: [part(() => import('@/chat/screen/composer/offers/ScreenshotHint'), 'ScreenshotHintStart')],
  bind: () => {
    // Preloaded early, because users see the chat first. Without this code, messages would have no menu offline, and
    // recordings no player.
    PAGE_PRELOADS.unshift(
      () => import('@/chat/screen/messages/menu/MessageTools'),
      () => import('@/chat/cards/content/VoiceMessageContent'),
      // Pictures must open offline, even if none was opened before.
      () => import('@/media/viewer/ImageViewer'),
      // Users must also be able to write long messages and to choose files while offline.
      () => import('@/chat/screen/composer/attach/PendingAttachmentStrip'),
      messageTextArea,
    )
    PAGE_PRELOADS.push(() => import('@/chat/skills/ChatSkillsSheet'))
    richText.Area = part(messageTextArea, 'MessageTextArea')
    registerUiBlock((uiId) => (
      <Suspense>
        <UiBlockPlace uiId={uiId} />
      </Suspense>
    ))
    registerTodoDraftSheet((props) => <TodoDraftSheet {...props} />)
  },
  cleaners: {
    附件草稿: async (userId) =>
      (await import('@/chat/engine/attachments/draftAttachments')).deleteStoredAttachments(userId),
    离线语音: async (userId) => (await import('@/chat/engine/voiceMessages/voiceOutbox')).forgetOutboxVoices(userId),
  },
  unsent: {
    发送中的附件: async (userId) =>
      (await import('@/chat/engine/attachments/draftAttachments')).countStoredTurns(userId),
    离线语音: async (userId) => (await import('@/chat/engine/voiceMessages/voiceOutbox')).countOutboxVoices(userId),
  },
}
