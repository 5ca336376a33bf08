/** A package of chat records above this size can only be downloaded. */
export const WECHAT_RECORD_MAX_BYTES = 20 * 1024 * 1024

/** Exported chats are recognised by the name that the other app gives them. */
export const isWechatRecordZipName = (name: string | null | undefined): boolean =>
  /(^|[\\/])聊天记录[^\\/]*\.zip$/i.test(name ?? '')
