import { actions } from './actions'
import { assistantCards } from './assistantCards'
import { assistantSettings } from './assistantSettings'
import { builtAnswers } from './builtAnswers'
import { conversation } from './chat'
import { companion } from './companion'
import { diary } from './diary'
import { sound } from './drive'
import type { FeatureBindings } from './FeatureBindings'
import { focus } from './focus'
import { goals } from './goals'
import { home } from './home'
import { jottings } from './jottings'
import { pictures } from './media'
import { pageComposer } from './pageComposer'
import { files } from './previews'
import { search } from './search'
import { settings } from './settings'
import { todos } from './todos'
import { drive } from './workspace'

/** Each file of this folder holds what one feature gives to the app: its pages, cards, records in the pane, senders. */
export const FEATURES: readonly FeatureBindings[] = [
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
