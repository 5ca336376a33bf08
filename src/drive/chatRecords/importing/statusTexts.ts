/** What the app says about a record whose messages can't be shown, by the state of its import. */
export const STATUS_TEXTS: Partial<Record<string, string>> = {
  pending: '正在排队整理聊天记录…',
  processing: '正在整理聊天记录…',
  failed: '整理失败',
}
