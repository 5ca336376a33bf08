import { createCompanionFeedback } from '@/companion/companionCues'
import { dispatchGrowthAward, type GrowthReward } from '@/services/dispatchGrowthAward'
import { handleToolResult } from '../tools/handleToolResult'

/**
 * What a reply causes outside of the message list, such as starting a timer. Call this when the reply begins, because
 * it remembers the current page: if the reply fails, the companion reacts only if the user is still there.
 */
export function createReplyEffects() {
  const tellCompanion = createCompanionFeedback('assistant')
  return {
    onToolResult: handleToolResult,
    onGrowthAward: (award: unknown): void => dispatchGrowthAward(award as GrowthReward),
    onNotice: (): void => tellCompanion('notice'),
  }
}
