import { actions } from './actions'
import { assistantCards } from './assistantCards'
import { assistantSettings } from './assistantSettings'
import { builtAnswers } from './builtAnswers'
import { companion } from './companion'
import { conversation } from './conversation'
import { diary } from './diary'
import { drive } from './drive'
import type { FeatureBindings } from './FeatureBindings'
import { files } from './files'
import { focus } from './focus'
import { goals } from './goals'
import { home } from './home'
import { jottings } from './jottings'
import { pageComposer } from './pageComposer'
import { pictures } from './pictures'
import { search } from './search'
import { settings } from './settings'
import { sound } from './sound'
import { todos } from './todos'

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
