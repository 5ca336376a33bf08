/** Each file of `features/` holds what the server has for one feature of the app. */
import { actions } from './features/actions.ts'
import { assistantCards } from './features/assistantCards.ts'
import { assistantSettings } from './features/assistantSettings.ts'
import { builtAnswers } from './features/builtAnswers.ts'
import { conversation } from './features/chat.ts'
import { companion } from './features/companion.ts'
import { diary } from './features/diary.ts'
import { sound } from './features/drive.ts'
import { focus } from './features/focus.ts'
import { goals } from './features/goals.ts'
import { home } from './features/home.ts'
import { jottings } from './features/jottings.ts'
import { pictures } from './features/media.ts'
import { pageComposer } from './features/pageComposer.ts'
import { files } from './features/previews.ts'
import { search } from './features/search.ts'
import type { ServerFeature } from './features/ServerFeature.ts'
import { settings } from './features/settings.ts'
import { todos } from './features/todos.ts'
import { drive } from './features/workspace.ts'

export const FEATURES: readonly ServerFeature[] = [
  conversation,
  actions,
  jottings,
  todos,
  focus,
  diary,
  goals,
  pictures,
  sound,
  files,
  drive,
  assistantCards,
  builtAnswers,
  home,
  companion,
  pageComposer,
  settings,
  assistantSettings,
  search,
]
