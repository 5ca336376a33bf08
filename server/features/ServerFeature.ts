import type { Hono } from 'hono'
import type { DescribeForCard } from '../assistant/savedCards.ts'
import type { CardMaker, Scene } from '../scenes/Scene.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'

/**
 * What the server has for one feature of the app: routes, regular work, scene words (such as `#error`) and example
 * cards for the chat.
 */
export interface ServerFeature {
  /** Routes that need no sign-in. */
  openRoutes?: (world: World) => Hono
  routes?: (world: World) => Hono<SignedIn>
  /** What the assistant does when the user types a scene word. Each key is such a word. */
  scenes?: Readonly<Record<string, Scene>>
  /** Called about once a second. It looks in the records for what is due, so a restart loses nothing. */
  tick?: (world: World, now: number) => void
  /** Makes the example cards. Each key is the name that the user types after "#card". */
  cards?: Readonly<Record<string, CardMaker>>
  /**
   * For each table: what cards in the chat show of its records. When a record is changed or deleted, the server updates
   * its cards.
   */
  cardRecords?: Readonly<Record<string, DescribeForCard>>
}
