import { createCompanionFeedback } from '@/companion/companionCues'
import { dispatchGrowthAward, type GrowthReward } from '@/services/dispatchGrowthAward'
import { handleToolResult } from '../tools/handleToolResult'

/**
 * Effects of a reply outside the chat. Call this when the reply begins: it remembers the page, and the companion reacts
 * only if the user is still there.
 */
export function createReplyEffects() {
  const tellCompanion = createCompanionFeedback('assistant')
  return {
    onToolResult: handleToolResult,
    onGrowthAward: (award: unknown): void => dispatchGrowthAward(award as GrowthReward),
    onNotice: (): void => tellCompanion('notice'),
  }
}
