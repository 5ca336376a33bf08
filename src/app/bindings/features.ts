import { calls } from './calls'
import { chat } from './chat'
import { cloudtasks } from './cloudtasks'
import { companion } from './companion'
import { diary } from './diary'
import { drive } from './drive'
import type { FeatureBindings } from './FeatureBindings'
import { focus } from './focus'
import { goals } from './goals'
import { graph } from './graph'
import { groups } from './groups'
import { growth } from './growth'
import { home } from './home'
import { jottings } from './jottings'
import { media } from './media'
import { memory } from './memory'
import { plugins } from './plugins'
import { previews } from './previews'
import { settings } from './settings'
import { todos } from './todos'
import { vault } from './vault'
import { wellbeing } from './wellbeing'
import { workspace } from './workspace'

/**
 * Each file in this folder lists what one feature provides for the app: pages, chat cards, records in the detail pane,
 * senders.
 */
export const FEATURES: readonly FeatureBindings[] = [
  chat,
  todos,
  focus,
  goals,
  media,
  previews,
  home,
  companion,
  memory,
  drive,
  workspace,
  cloudtasks,
  calls,
  graph,
  vault,
  groups,
  plugins,
  wellbeing,
  growth,
  settings,
  // These come last, because `bind` puts their pages at the front of `PAGE_PRELOADS`: pages for writing are loaded
  // first.
  jottings,
  diary,
]
