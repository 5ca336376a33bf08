/** Each file of `features/` holds what the server has for one feature of the app. */
import { calls } from './features/calls.ts'
import { chat } from './features/chat.ts'
import { cloudtasks } from './features/cloudtasks.ts'
import { companion } from './features/companion.ts'
import { diary } from './features/diary.ts'
import { drive } from './features/drive.ts'
import { focus } from './features/focus.ts'
import { goals } from './features/goals.ts'
import { graph } from './features/graph.ts'
import { groups } from './features/groups.ts'
import { growth } from './features/growth.ts'
import { home } from './features/home.ts'
import { jottings } from './features/jottings.ts'
import { media } from './features/media.ts'
import { memory } from './features/memory.ts'
import { plugins } from './features/plugins.ts'
import { previews } from './features/previews.ts'
import type { ServerFeature } from './features/ServerFeature.ts'
import { settings } from './features/settings.ts'
import { steward } from './features/steward.ts'
import { todos } from './features/todos.ts'
import { vault } from './features/vault.ts'
import { wellbeing } from './features/wellbeing.ts'
import { workspace } from './features/workspace.ts'

export const FEATURES: readonly ServerFeature[] = [
  // `vault` has routes for private web pages. They must come before the routes for all other pages, which would say that
  // a private page doesn't exist.
  vault,
  chat,
  jottings,
  todos,
  focus,
  diary,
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
  groups,
  plugins,
  wellbeing,
  growth,
  settings,
  steward,
]
