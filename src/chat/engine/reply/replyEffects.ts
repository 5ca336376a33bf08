import { createCompanionFeedback } from '@/companion/companionCues'
import { dispatchGrowthAward, type GrowthReward } from '@/services/dispatchGrowthAward'
import { handleToolResult } from '../tools/handleToolResult'

/** What a reply sets off outside the chat. Made when the reply begins: the companion answers only on that page. */
export function createReplyEffects() {
  const tellCompanion = createCompanionFeedback('assistant')
  return {
    onToolResult: handleToolResult,
    onGrowthAward: (award: unknown): void => dispatchGrowthAward(award as GrowthReward),
    onNotice: (): void => tellCompanion('notice'),
  }
}
