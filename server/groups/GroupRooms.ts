import type { Context } from 'hono'
import { openEventStream } from '../http/eventStream.ts'
import type { SignedIn } from '../session.ts'

type Listener = ReturnType<typeof openEventStream> & { c: Context; userId: string; isSignedIn: () => boolean }

/** The assistant's reply while it is being written. */
interface RunningReply {
  requestedBy: string
  requesterName: string
  text: string
}

/**
 * If more bytes than this wait to be sent to a member with a slow connection, the server closes the stream. Otherwise
 * many slow members could fill the server's memory. The app reconnects, and then loads the messages that it has missed.
 */
const MAX_UNREAD_BYTES = 256 * 1024

/** The open rooms of the groups, with the streams of their members. */
export class GroupRooms {
  private readonly rooms = new Map<string, Set<Listener>>()
  private readonly replies = new Map<string, RunningReply>()
  /** If two members ask 小汐 at the same time, the replies are written one after the other. */
  private readonly turns = new Map<string, Promise<unknown>>()

  join(groupId: string, c: Context<SignedIn>, isSignedIn: () => boolean): Response {
    const { userId } = c.var
    const room = this.rooms.get(groupId) ?? new Set()
    this.rooms.set(groupId, room)
    const stream = openEventStream(() => room.delete(listener), MAX_UNREAD_BYTES)
    const listener: Listener = { ...stream, c, userId, isSignedIn }
    room.add(listener)
    listener.send({ type: 'ping' })
    const reply = this.replies.get(groupId)
    if (reply) {
      const { text, ...requester } = reply
      listener.send({ type: 'ai_started', data: requester })
      listener.send({ type: 'ai_delta', data: { delta: text } })
    }
    return listener.response
  }

  /** The rooms that are open now. `c` is the request of one of the members, with which messages are described. */
  openRooms(): { groupId: string; c: Context }[] {
    return [...this.rooms].flatMap(([groupId, [first]]) => (first ? { groupId, c: first.c } : []))
  }

  broadcast(groupId: string, type: string, data?: unknown, onlyTo?: string): void {
    const room = this.rooms.get(groupId)
    for (const listener of room ?? []) {
      // The session may have ended, for example because the owner of a lost phone has changed the password.
      if (!listener.isSignedIn()) {
        listener.close()
        room!.delete(listener)
      } else if (!onlyTo || listener.userId === onlyTo) listener.send({ type, data })
    }
  }

  /** Ends the streams of a member who has left, or without `userId` all streams of the room. */
  close(groupId: string, userId?: string): void {
    const room = this.rooms.get(groupId)
    for (const listener of room ?? []) {
      if (userId && listener.userId !== userId) continue
      listener.close()
      room!.delete(listener)
    }
  }

  /** Resolves when the previous reply has ended. Calling the returned function lets the next one begin. */
  async takeTurn(groupId: string): Promise<() => void> {
    const before = this.turns.get(groupId)
    let end = () => {}
    this.turns.set(groupId, new Promise<void>((resolve) => (end = resolve)))
    await before
    return end
  }

  startReply(groupId: string, requestedBy: string, requesterName: string): void {
    this.replies.set(groupId, { requestedBy, requesterName, text: '' })
    this.broadcast(groupId, 'ai_started', { requestedBy, requesterName })
  }

  addToReply(groupId: string, delta: string): void {
    const reply = this.replies.get(groupId)
    if (reply) reply.text += delta
    this.broadcast(groupId, 'ai_delta', { delta })
  }

  endReply(groupId: string, type: 'ai_completed' | 'ai_stopped' | 'ai_failed', data: unknown): void {
    this.replies.delete(groupId)
    this.broadcast(groupId, type, data)
  }
}
