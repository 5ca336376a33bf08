import { Suspense } from 'react'
import { registerUiBlock } from '@/chat/cards/content/uiBlockSlot'
import { registerTodoDraftSheet } from '@/chat/cards/genui/answers/todoDraftSheetSlot'
import type { FeatureBindings } from './FeatureBindings'
import { page, part } from './lazyParts'

const UiBlockPlace = part(() => import('@/chat/cards/genui/block/UiBlockPlace'), 'UiBlockPlace')
const TodoDraftSheet = part(
  () => import('@/records/planning/todos/sheets/CreateTodoBottomSheet'),
  'CreateTodoBottomSheet',
)

export const builtAnswers: FeatureBindings = {
  pages: {
    '/message-cards': page(() => import('@/settings/cardGallery/MessageCardsPage'), 'MessageCardsPage'),
  },
  bind() {
    registerUiBlock((uiId) => (
      <Suspense>
        <UiBlockPlace uiId={uiId} />
      </Suspense>
    ))
    // Has no Suspense here, so while its code loads, the nearest boundary around the slot applies.
    registerTodoDraftSheet((props) => <TodoDraftSheet {...props} />)
  },
}
