import type { useChatController } from '../useChatController'

/** What a turn needs of the chat in which it is sent. */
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
