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
 * Each file in this folder lists what one feature provides for the app, such as pages, chat cards and records in the
 * detail pane.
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
  // These come last, because their `bind` puts code at the front of `PAGE_PRELOADS`. So the pages in which users write
  // are preloaded first.
  jottings,
  diary,
]
