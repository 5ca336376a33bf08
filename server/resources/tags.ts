import { Hono } from 'hono'
import { suggestTags } from '../diary/suggestTags.ts'
import { badRequest } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import type { SignedIn } from '../session.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { collection, findOwn, insertOnce } from './collection.ts'
import { diariesOf, listDiaries } from './diaries.ts'

interface Tag {
  clientId?: string
  name: string
  color: string
  isSystem: boolean
}

export function tagRoutes(world: World) {
  const table = world.records.table<Tag>('tags')
  const describe = (tag: Tag & Stored) => ({ ...tag, usageCount: listDiaries(world, tag.userId, tag.name).length })
  const isSame = (a: string, b: string) => a.toLowerCase() === b.toLowerCase()
  const routes = new Hono<SignedIn>()

  routes.post('/', async (c) => {
    const { name, color, clientId } = await readBody<Tag>(c)
    const text = asText(name).trim()
    if (!text) throw badRequest('标签名不能为空')
    // If two devices have made the same tag while offline, only one is kept.
    const known = table.all(c.var.userId).find((tag) => isSame(tag.name, text))
    const fields = { clientId, name: text, color: color ?? '', isSystem: false }
    return c.json(describe(known ?? insertOnce(table, c.var.userId, fields).record), 201)
  })
  routes.post('/merge', async (c) => {
    const { sourceTagId, targetTagId } = await readBody(c)
    const source = findOwn(table, c.var.userId, asText(sourceTagId), '标签')
    const target = findOwn(table, c.var.userId, asText(targetTagId), '标签')
    if (source.id === target.id) throw badRequest('不能合并到自己')
    for (const diary of listDiaries(world, c.var.userId, source.name)) {
      const others = diary.tags.filter((name) => name !== source.name && name !== target.name)
      diariesOf(world).update(diary, { tags: [...others, target.name] })
    }
    table.remove(source)
    return c.json(describe(target))
  })
  routes.post('/suggest', async (c) => {
    const content = asText((await readBody(c)).content)
    return c.json({ suggested: suggestTags(content, table.all(c.var.userId)) })
  })
  const byUse = (a: Tag & Stored, b: Tag & Stored) => describe(b).usageCount - describe(a).usageCount
  return routes.route('/', collection(table, { describe, list: (tags) => tags.sort(byUse) }))
}
