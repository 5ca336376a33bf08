import type { Hono } from 'hono'
import type { CardMaker, Scene } from '../scenes/Scene.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'

/** What the server has for one feature of the app: calls, words for the assistant, cards. */
export interface ServerFeature {
  /** Answered without a sign-in. */
  openRoutes?: (world: World) => Hono
  routes?: (world: World) => Hono<SignedIn>
  scenes?: Readonly<Record<string, Scene>>
  /** Called about once a second. What is due is found in the records, so a restart loses nothing. */
  tick?: (world: World, now: number) => void
  /** By the name that stands behind "#card". */
  cards?: Readonly<Record<string, CardMaker>>
}
