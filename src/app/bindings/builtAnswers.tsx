import { registerUiBlock } from '@/chat/cards/content/uiBlockSlot'
import { registerTodoDraftSheet } from '@/chat/cards/genui/answers/todoDraftSheetSlot'
import { UiBlockPlace } from '@/chat/cards/genui/block/UiBlockPlace'
import type { FeatureBindings } from './FeatureBindings'
import { page, part } from './lazyParts'

const TodoDraftSheet = part(
  () => import('@/records/planning/todos/sheets/CreateTodoBottomSheet'),
  'CreateTodoBottomSheet',
)

export const builtAnswers: FeatureBindings = {
  pages: {
    '/message-cards': page(() => import('@/settings/cardGallery/MessageCardsPage'), 'MessageCardsPage'),
  },
  bind() {
    registerUiBlock((uiId) => <UiBlockPlace uiId={uiId} />)
    registerTodoDraftSheet((props) => <TodoDraftSheet {...props} />)
  },
}
