import type { Hono } from 'hono'
import type { CardMaker, Scene } from '../scenes/Scene.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'

/** What the server has for one feature of the app: routes, regular work, and scene words and cards for the chat. */
export interface ServerFeature {
  /** Routes that need no sign-in. */
  openRoutes?: (world: World) => Hono
  routes?: (world: World) => Hono<SignedIn>
  /** The scenes, each by the word with "#" that plays it. */
  scenes?: Readonly<Record<string, Scene>>
  /** Called about once a second. It finds what is due in the records, so a restart loses nothing. */
  tick?: (world: World, now: number) => void
  /** The cards, each by the name that follows "#card". */
  cards?: Readonly<Record<string, CardMaker>>
}
