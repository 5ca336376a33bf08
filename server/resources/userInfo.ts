/** What the star graph knows about the user. */
import { Hono } from 'hono'
import { accountsOf, hasGeneratedName } from '../accounts/accounts.ts'
import { asText, readBody } from '../http/readRequest.ts'
import type { SignedIn } from '../session.ts'
import { oneRecordPerUser } from '../storage/oneRecordPerUser.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

export function userInfoRoutes(world: World) {
  const userInfo = oneRecordPerUser<Fields>(world, 'userInfo', {})
  return new Hono<SignedIn>()
    .get('/', (c) => c.json(userInfo.read(c.var.userId)))
    .put('/', async (c) => {
      const changes = await readBody(c)
      takeName(world, c.var.userId, asText(changes.nickname).trim())
      return c.json(userInfo.change(c.var.userId, changes))
    })
}

/** If the user name is still the generated one, the nickname replaces it. */
function takeName(world: World, userId: string, nickname: string): void {
  const accounts = accountsOf(world)
  const account = accounts.find(userId)
  if (!account || !nickname || nickname.length > 30 || !hasGeneratedName(account)) return
  if (!accounts.byUsername(nickname)) accounts.update(account, { username: nickname })
}
