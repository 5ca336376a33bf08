/** A package of chat records above this size can only be downloaded. */
export const WECHAT_RECORD_MAX_BYTES = 20 * 1024 * 1024

/** Chats that were exported from WeChat are recognised by their file name. */
export const isWechatRecordZipName = (name: string | null | undefined): boolean =>
  /(^|[\\/])聊天记录[^\\/]*\.zip$/i.test(name ?? '')
