/** Work that goes on after the reply has ended. It lives as long as the process. */
import { randomUUID } from 'node:crypto'
import { addMessage } from '../messages.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import type { Stage } from './Stage.ts'

interface Task {
  id: string
  userId: string
  toolName: string
  createdAt: string
}
const TASK_MS = 8000
const running = new WeakMap<World, Task[]>()

export const activeTasks = (world: World, userId: string) =>
  (running.get(world) ?? []).filter((task) => task.userId === userId)

export function startDiaryTask(stage: Stage, createDiary: (stage: Stage) => { card: Fields }): string {
  const { world, turn } = stage
  const task = { id: randomUUID(), userId: turn.userId, toolName: 'create_diary', createdAt: new Date().toISOString() }
  running.set(world, [...(running.get(world) ?? []), task])
  const finish = () => {
    running.set(
      world,
      (running.get(world) ?? []).filter((each) => each !== task),
    )
    const { imageUrls: _, ...card } = createDiary(stage).card
    addMessage(world, turn.userId, { role: 'assistant', type: 'card', sessionId: turn.sessionId, card })
  }
  setTimeout(finish, TASK_MS * world.pace).unref()
  return task.id
}
