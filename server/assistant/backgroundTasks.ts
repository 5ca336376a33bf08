/** Work that continues after the reply has ended. It is kept in memory only, so it is lost if the server stops. */
import { randomUUID } from 'node:crypto'
import { addMessage } from '../messages.ts'
import { perWorld } from '../storage/perWorld.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import type { ReplyWriter } from './ReplyWriter.ts'

interface Task {
  id: string
  userId: string
  toolName: string
  createdAt: string
}
const TASK_MS = 8000
const running = perWorld(() => new Set<Task>())
/** Tasks that have ended without a result, for example because the disk is full. */
const failed = perWorld(() => new Set<Task>())

export const activeTasks = (world: World, userId: string) =>
  [...running(world)].filter((task) => task.userId === userId)

export const failedTaskIds = (world: World, userId: string): string[] =>
  [...failed(world)].filter((task) => task.userId === userId).map(({ id }) => id)

interface NewTask extends Pick<Task, 'userId' | 'toolName'> {
  /** Creates the result and saves it. */
  finish: () => unknown
}

export function startTask(world: World, { userId, toolName, finish }: NewTask): string {
  const task = { id: randomUUID(), userId, toolName, createdAt: new Date().toISOString() }
  running(world).add(task)
  const end = async () => {
    try {
      await finish()
    } catch (failure) {
      console.error('background task', toolName, failure)
      failed(world).add(task)
    }
    running(world).delete(task)
  }
  setTimeout(() => void end(), TASK_MS * world.pace).unref()
  return task.id
}

/**
 * Makes the app read the chat history again, by reporting a task that is already over. The app then finds messages that
 * came without an event.
 */
export const reloadHistoryInApp = (writer: ReplyWriter): void =>
  writer.event('async_task_created', { taskId: randomUUID(), toolName: 'create_card' })

export function startDiaryTask(writer: ReplyWriter, createDiary: (writer: ReplyWriter) => { card: Fields }): string {
  const { world, turn } = writer
  const finish = () => {
    const { imageUrls: _, ...card } = createDiary(writer).card
    addMessage(world, turn.userId, { role: 'assistant', type: 'card', sessionId: turn.sessionId, card })
  }
  return startTask(world, { userId: turn.userId, toolName: 'create_diary', finish })
}
