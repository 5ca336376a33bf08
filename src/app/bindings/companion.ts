/*
 * Adds the jottings page to the places where the companion appears, with a welcome and writing
 * ideas.
 */
import { COMPANION_PLACES } from '@/chat/screen/companion/places'
import type { FeatureBindings } from './FeatureBindings'

export const companion: FeatureBindings = {
  bind: () => {
    COMPANION_PLACES.jottings = {
      welcome: { scope: 'notes', message: '想到什么，就在这里记一句吧。' },
      isForBeginners: true,
      // The templates load when ideas are requested. With five templates, a user who has written
      // before gets the last four.
      ideas: async (hasWritten) => {
        const { WRITING_TEMPLATES } = await import('@/records/diary/jottings/guide/writingTemplates')
        // The first template is only for a user's very first jotting.
        return hasWritten ? WRITING_TEMPLATES.slice(1) : WRITING_TEMPLATES
      },
    }
  },
}
