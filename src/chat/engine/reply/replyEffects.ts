import { createCompanionFeedback } from '@/companion/companionCues'
import { dispatchGrowthAward, type GrowthReward } from '@/services/dispatchGrowthAward'
import { handleToolResult } from '../tools/handleToolResult'

/**
 * Effects of a reply outside the chat. Must be created when the reply begins: the companion reacts only if the user is
 * still on the same page.
 */
export function createReplyEffects() {
  const tellCompanion = createCompanionFeedback('assistant')
  return {
    onToolResult: handleToolResult,
    onGrowthAward: (award: unknown): void => dispatchGrowthAward(award as GrowthReward),
    onNotice: (): void => tellCompanion('notice'),
  }
}
