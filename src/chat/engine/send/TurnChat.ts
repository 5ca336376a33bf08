import type { useChatController } from '../useChatController'

/** The functions of a chat that are needed to send a turn. */
export type TurnChat = Pick<
  ReturnType<typeof useChatController>,
  | 'setMessages'
  | 'sendMessage'
  | 'scrollToBottomOnSend'
  | 'uploadLivePhotoOrImage'
  | 'uploadVideo'
  | 'uploadFile'
  | 'uploadVoiceRecording'
>
