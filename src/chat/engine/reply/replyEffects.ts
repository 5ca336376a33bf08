import { dispatchGrowthAward, type GrowthReward } from '@/services/dispatchGrowthAward'
import { handleToolResult } from '../tools/handleToolResult'

/** What a reply sets off outside the chat. */
export const replyEffects = {
  onToolResult: handleToolResult,
  onGrowthAward: (award: unknown): void => dispatchGrowthAward(award as GrowthReward),
  onNotice: (): void => undefined,
}
