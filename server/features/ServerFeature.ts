import type { Hono } from 'hono'
import type { CardMaker } from '../assistant/newRecords.ts'
import type { Scene } from '../assistant/Scene.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'

/** What the server has for one feature of the app: calls, words for the assistant, cards. */
export interface ServerFeature {
  /** Answered before anybody is signed in. */
  openRoutes?: (world: World) => Hono
  routes?: (world: World) => Hono<SignedIn>
  scenes?: Readonly<Record<string, Scene>>
  /** What happens by the clock, called about once a second; it finds in the records what is due, so a restart loses nothing. */
  tick?: (world: World, now: number) => void
  /** By the name that stands behind "#card". */
  cards?: Readonly<Record<string, CardMaker>>
}
