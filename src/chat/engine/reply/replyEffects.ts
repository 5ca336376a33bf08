import { handleToolResult } from '../tools/handleToolResult'

/** What a reply sets off outside the chat. */
export const replyEffects = {
  onToolResult: handleToolResult,
  onGrowthAward: (award: unknown): void =>
    void window.dispatchEvent(new CustomEvent('growth-award', { detail: award })),
  onNotice: (): void => undefined,
}
