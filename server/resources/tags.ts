import type { World } from '../World.ts'
import { collection } from './collection.ts'

interface Tag {
  name: string
  color: string
  usageCount: number
  isSystem: boolean
}

export function tagRoutes(world: World) {
  return collection(world.records.table<Tag>('tags'), {
    defaults: () => ({ color: '', usageCount: 0, isSystem: false }),
    list: (tags) => tags.sort((a, b) => b.usageCount - a.usageCount),
  })
}
